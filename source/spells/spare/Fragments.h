#pragma once

#include <string>

#include "spells/DamageFragments.h"

/// Ends the cool-down of one of the caster's books, and shortens its next cool-downs while the effect lasts. Afterwards
/// the book stays locked until other code, such as a BossPhaseController, clears its isCoolDowning.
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

/// Each cast fires the next trigger of the boss's list (see BossState) after `delayToCallTrigger` seconds. The trigger
/// with the index `endCount` is the last one.
class CallTrigger : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    int count = -1;  // index of the trigger that was fired last
    int endCount = 4;
    float delayToCallTrigger = 12;
    DESCRIBE(CallTrigger, (MagicFragment), count, endCount, delayToCallTrigger)
};

/// Tints the target for some time. Does not affect bosses.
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

/// Hits the attacker with a part of the damage that the caster has just received.
class ReturnDamage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;          // only the type is used
    float returnDamagePercent = 0;  // part of the damage that is returned; 1 is all of it
    bool returnMeleeDamage = true, returnRangedDamage = true;
    DESCRIBE(ReturnDamage, (MagicFragment), damageInfo, returnDamagePercent, returnMeleeDamage, returnRangedDamage)
};
