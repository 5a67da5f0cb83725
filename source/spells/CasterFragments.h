#pragma once

#include <string>

#include "spells/MagicFragment.h"

class EnemyController;

// What changes how an enemy behaves who has cast something on himself.

/// He strikes in another way, and the ground shakes with it, as long as the effect is on him.
class ChangeAttackAnimation : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override;

private:
    void OnAttack(Object* attacker, Object* target);
    std::string newAttackAnim, newAttackSound;
    std::string oriAttackAnim, oriAttackSound;
    Ref<EnemyController> enemyController;
    DESCRIBE(ChangeAttackAnimation, (MagicFragment), newAttackAnim, newAttackSound)
};
