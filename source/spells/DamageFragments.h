#pragma once

#include "records/DamageInfo.h"
#include "spells/MagicFragment.h"

class IUnitWithWeapon;

// Fragments that take or give health. Damage below 0 heals.

/// A blow of somebody's better weapon; another roll each time. Without an owner there is no weapon.
float WeaponDamage(IUnitWithWeapon* owner);
/// Nobody steps out of what covers the ground.
void HitTarget(const CastSpellInfo& info, DamageInfo damage, float amount);

/// Damage that may be critical.
class IDamageMagicFragment : public MagicFragment {
public:
    const DamageInfo& GetDamageInfo() const { return damageInfo; }
    /// Over the caster, who is proud of it.
    void ShowCritical(const Object* caster) const;

protected:
    /// Times the critical rate, if the roll is good; then everybody may know.
    float RollCritical(float damage, const CastSpellInfo& info) const;

    DamageInfo damageInfo;

private:
    int criticalChance = 0;  // in percent
    float criticalRate = 2;
    vec3 criticalOffset{0, 0, 5};  // of the message, from the caster's health bar
    DESCRIBE(IDamageMagicFragment, (MagicFragment), damageInfo, criticalChance, criticalRate, criticalOffset)
};

/// One hit, in numbers of its own.
class OneTimeDamage : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    bool moveOutOfScene = false;  // for a sure kill that nobody shall see
    DESCRIBE(OneTimeDamage, (IDamageMagicFragment), moveOutOfScene)
};

/// One hit, so many times a blow of the caster's own. Of its damage the kind counts.
class OneTimeDamageWeaponPercent : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    /// Another roll each time, if there are two.
    float DamageMultiplier() const;

protected:
    float damageMultiplier = 1.5f;

private:
    float maxDamageMultiplier = 0;  // never on the other side of the first
    bool healCaster = false;
    float drainPercent = 1;  // of the damage; 1 is all of it
    DESCRIBE(OneTimeDamageWeaponPercent, (IDamageMagicFragment), damageMultiplier, maxDamageMultiplier, healCaster,
             drainPercent)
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
