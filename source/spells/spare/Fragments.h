#pragma once

#include <string>

#include "spells/DamageFragments.h"

/// Makes the caster's spell `spellBookName` ready at once. While this effect lasts, the spell's cool-downs are
/// multiplied by `newCoolDownMtp`. When this effect ends, the spell is marked as cooling down, so it cannot be cast.
class ModifySpellBookCoolDown : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override;

private:
    std::string spellBookName;
    float newCoolDownMtp = 0.1f;  // factor for the length of the cool-downs
    Ref<BaseSpellBook> affectedSpellBook;
    DESCRIBE(ModifySpellBookCoolDown, (MagicFragment), spellBookName, newCoolDownMtp)
};

/// Fires one of the boss's triggers, which start events of the battle. Each cast fires the next trigger in the boss's
/// list, after `delayToCallTrigger` seconds.
class CallTrigger : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    int count = -1;  // index of the trigger that was fired last
    /// The index of the last trigger in the boss's list that casts can fire. A trigger is a named event of the battle.
    /// Once this trigger has been fired, further casts do nothing.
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

/// Hits an attacker back with a part of the damage that the caster has just received from him. Only for spells that are
/// cast automatically when the caster is hit.
class ReturnDamage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Describes how the attacker is hit, for example the type of damage. The amounts of damage in it are ignored.
    DamageInfo damageInfo;
    float returnDamagePercent = 0;  // part of the damage that is returned; 1 is all of it
    bool returnMeleeDamage = true, returnRangedDamage = true;
    DESCRIBE(ReturnDamage, (MagicFragment), damageInfo, returnDamagePercent, returnMeleeDamage, returnRangedDamage)
};
