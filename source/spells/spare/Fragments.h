#pragma once

#include <string>

#include "spells/DamageFragments.h"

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

/// Colours him for a while.
class TintColor : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override;

private:
    Color tintColor{0, 0, 0, 1};
    float duration = 3;
    Ref<AnimatedSprite> _sprite;
    DESCRIBE(TintColor, (MagicFragment), tintColor, duration)
};

/// Gives back a part of what its caster has just suffered.
class ReturnDamage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;          // its kind counts
    float returnDamagePercent = 0;  // 1 is all of it
    bool returnMeleeDamage = true, returnRangedDamage = true;
    DESCRIBE(ReturnDamage, (MagicFragment), damageInfo, returnDamagePercent, returnMeleeDamage, returnRangedDamage)
};
