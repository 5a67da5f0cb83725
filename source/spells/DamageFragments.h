#pragma once

#include "records/DamageInfo.h"
#include "spells/MagicFragment.h"

class IUnitWithWeapon;

// Fragments that deal damage. Negative damage heals.

/// Returns a random damage of the owner's stronger weapon, or 0 if `owner` is null.
float StrongerWeaponDamage(IUnitWithWeapon* owner);
/// Deals `amount` of damage to the target in `info`. `damage` describes the hit, for example its type and its attacker.
/// The target cannot dodge area spells.
void HitTarget(const CastSpellInfo& info, DamageInfo damage, float amount);

/// The base class of fragments whose damage can be critical.
class IDamageMagicFragment : public MagicFragment {
public:
    const DamageInfo& GetDamageInfo() const { return damageInfo; }
    /// Shows the message "Critical" above the caster.
    void ShowCritical(const Object* caster) const;

protected:
    /// Returns the damage. If the hit is critical, multiplies the damage by criticalRate and shows the message.
    float RollCritical(float damage, const CastSpellInfo& info) const;

    DamageInfo damageInfo;

private:
    int criticalChance = 0;  // in percent
    float criticalRate = 2;
    vec3 criticalOffset{0, 0, 5};  // offset of the message from the caster's health bar
    DESCRIBE(IDamageMagicFragment, (MagicFragment), damageInfo, criticalChance, criticalRate, criticalOffset)
};

/// One hit with the damage given in damageInfo.
class OneTimeDamage : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    bool moveOutOfScene = false;  // hides the target before the hit, to kill it unseen
    DESCRIBE(OneTimeDamage, (IDamageMagicFragment), moveOutOfScene)
};

/// One hit with the caster's weapon damage times a factor. Only the damage type of damageInfo is used.
class OneTimeDamageWeaponPercent : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    /// Returns a random value between the two multipliers, or damageMultiplier if maxDamageMultiplier is not used.
    float DamageMultiplier() const;

protected:
    float damageMultiplier = 1.5f;

private:
    float maxDamageMultiplier = 0;  // if set, each hit has a random multiplier between damageMultiplier and this
    bool healCaster = false;
    float drainPercent = 1;  // part of the damage by which the caster is healed; 1 is all of it
    DESCRIBE(OneTimeDamageWeaponPercent, (IDamageMagicFragment), damageMultiplier, maxDamageMultiplier, healCaster,
             drainPercent)
};

/// Deals the caster's weapon damage times a factor, spread over `duration`. Stops when the target dies.
class WeaponDamageOvertime : public OneTimeDamageWeaponPercent {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float duration = 5;
    int occurCount = 10;
    DESCRIBE(WeaponDamageOvertime, (OneTimeDamageWeaponPercent), duration, occurCount)
};

/// Several hits with the damage given in damageInfo. Units with this effect do not regenerate.
class DamageOvertime : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;
    int occurCount = 10;
    float damageInterval = 2;
    DESCRIBE(DamageOvertime, (MagicFragment), damageInfo, occurCount, damageInterval)
};
