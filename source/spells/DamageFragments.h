#pragma once

#include "records/DamageInfo.h"
#include "spells/MagicFragment.h"

class IUnitWithWeapon;

// Fragments that take or give health. Damage below 0 heals.

/// A blow of somebody's better weapon; another roll each time. Without an owner there is no weapon.
float WeaponDamage(IUnitWithWeapon* owner);
/// Nobody steps out of what covers the ground.
void HitTarget(const CastSpellInfo& info, DamageInfo damage, float amount);

/// One hit, in numbers of its own.
class OneTimeDamage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    const DamageInfo& GetDamageInfo() const { return damageInfo; }

private:
    DamageInfo damageInfo;
    int criticalChance = 0;  // in percent
    float criticalRate = 2;
    vec3 criticalOffset{0, 0, 5};  // of the message, from the caster's health bar
    bool moveOutOfScene = false;   // for a sure kill that nobody shall see
    DESCRIBE(OneTimeDamage, (MagicFragment), damageInfo, criticalChance, criticalRate, criticalOffset, moveOutOfScene)
};

/// One hit, so many times a blow of the caster's own.
class OneTimeDamageWeaponPercent : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    /// Another roll each time, if there are two.
    float DamageMultiplier() const;

protected:
    /// Times the critical rate, if the roll is good; then everybody may know.
    float RollCritical(float damage, const CastSpellInfo& info);

    DamageInfo damageInfo;  // its kind counts
    float damageMultiplier = 1.5f;

private:
    float maxDamageMultiplier = 0;  // never on the other side of the first
    int criticalChance = 0;         // in percent
    float criticalRate = 2;
    bool healCaster = false;
    float drainPercent = 1;  // of the damage; 1 is all of it
    vec3 criticalOffset{0, 0, 5};
    DESCRIBE(OneTimeDamageWeaponPercent, (MagicFragment), damageInfo, damageMultiplier, maxDamageMultiplier,
             criticalChance, criticalRate, healCaster, drainPercent, criticalOffset)
};

/// The same, spread over a while. It ends with its target's life.
class WeaponDamageOvertime : public OneTimeDamageWeaponPercent {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float duration = 5;
    int occurCount = 10;
    DESCRIBE(WeaponDamageOvertime, (OneTimeDamageWeaponPercent), duration, occurCount)
};

/// Several hits, each in numbers of its own. Who carries one does not recover.
class DamageOvertime : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;
    int occurCount = 10;
    float damageInterval = 2;
    DESCRIBE(DamageOvertime, (MagicFragment), damageInfo, occurCount, damageInterval)
};
