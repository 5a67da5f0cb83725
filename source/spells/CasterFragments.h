#pragma once

#include <string>

#include "spells/MagicFragment.h"

class EnemyController;

/// Replaces the clip and the sound of the caster's attacks while the effect lasts. Each hit shakes the camera.
class ChangeAttackAnimation : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override;

private:
    void OnCasterAttacks(Object* attacker, Object* target);
    std::string newAttackAnim, newAttackSound;
    std::string oriAttackAnim, oriAttackSound;
    Ref<EnemyController> enemyController;
    DESCRIBE(ChangeAttackAnimation, (MagicFragment), newAttackAnim, newAttackSound)
};
