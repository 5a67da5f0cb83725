#pragma once

#include <string>

#include "spells/DamageFragments.h"

/// Ends the cool-down of one of the caster's books and shortens the next ones while the effect lasts. Afterwards the
/// book is blocked until isCoolDowning is cleared.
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

/// Fires the boss's next trigger after a delay, until the trigger with the index endCount has been fired.
class CallTrigger : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    int count = -1;  // the trigger that was fired last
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

/// Returns a part of the damage that the caster has just received to the attacker.
class ReturnDamage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;          // only the type is used
    float returnDamagePercent = 0;  // 1 is all of it
    bool returnMeleeDamage = true, returnRangedDamage = true;
    DESCRIBE(ReturnDamage, (MagicFragment), damageInfo, returnDamagePercent, returnMeleeDamage, returnRangedDamage)
};
