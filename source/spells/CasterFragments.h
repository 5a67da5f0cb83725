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

/// One of his books is ready at once, and sooner again, as long as the effect is on him. After that it waits until
/// somebody frees it.
class ModifySpellBookCoolDown : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override;

private:
    std::string spellBookName;
    float newCoolDownMtp = 0.1f;
    Ref<BaseSpellBook> affectedSpellBook;
    DESCRIBE(ModifySpellBookCoolDown, (MagicFragment), spellBookName, newCoolDownMtp)
};

/// A boss fires the next of his triggers after a while, up to so many in a battle.
class CallTrigger : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    int count = -1;  // the trigger that was fired last
    int endCount = 4;
    float delayToCallTrigger = 12;
    DESCRIBE(CallTrigger, (MagicFragment), count, endCount, delayToCallTrigger)
};
