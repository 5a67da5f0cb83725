#pragma once

#include "records/DamageInfo.h"
#include "spells/MagicFragment.h"

class IUnitWithWeapon;

// Fragments that deal damage. Negative damage heals.

/// Returns the damage of the owner's stronger weapon, which differs a little each time. Returns 0 if `owner` is null.
float StrongerWeaponDamage(IUnitWithWeapon* owner);
/// Deals `amount` of damage to the target in `info`. `damage` describes the hit, for example its type and its
/// attacker, but the amount in `damage` is ignored. The target cannot dodge the hit of an area spell.
void HitTarget(const CastSpellInfo& info, DamageInfo damage, float amount);

/// The base class of spell parts that can land a critical hit, which does more damage.
class IDamageMagicFragment : public MagicFragment {
public:
    const DamageInfo& GetDamageInfo() const { return damageInfo; }
    /// Shows the message "Critical" above the caster.
    void ShowCritical(const Object* caster) const;

protected:
    /// Decides at random whether the hit is critical. Returns `damage` times criticalRate for a critical hit, otherwise
    /// just `damage`.
    float RollCritical(float damage, const CastSpellInfo& info) const;

    DamageInfo damageInfo;

private:
    int criticalChance = 0;        // probability of a critical hit in percent
    float criticalRate = 2;        // factor for the damage of a critical hit
    vec3 criticalOffset{0, 0, 5};  // offset of the message "Critical" from the caster's health bar
    DESCRIBE(IDamageMagicFragment, (MagicFragment), damageInfo, criticalChance, criticalRate, criticalOffset)
};

/// One hit. The damage is a random value between the minimum and the maximum in damageInfo.
class OneTimeDamage : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// If true, the target is moved out of sight before it is hit, so that the player does not see it die.
    bool moveOutOfScene = false;
    DESCRIBE(OneTimeDamage, (IDamageMagicFragment), moveOutOfScene)
};

/// One hit. The damage is the caster's weapon damage times a factor. Of damageInfo, only the damage type is used.
class OneTimeDamageWeaponPercent : public IDamageMagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;
    /// Returns a random factor between damageMultiplier and maxDamageMultiplier, or damageMultiplier if there is no
    /// maximum.
    float DamageMultiplier() const;

protected:
    float damageMultiplier = 1.5f;

private:
    float maxDamageMultiplier = 0;  // upper limit for the random factor of a hit; 0 if the factor is not random
    bool healCaster = false;
    float drainPercent = 1;  // fraction of the damage that heals the caster if healCaster is true; 1 is all of it
    DESCRIBE(OneTimeDamageWeaponPercent, (IDamageMagicFragment), damageMultiplier, maxDamageMultiplier, healCaster,
             drainPercent)
};

/// Several hits within `duration` seconds, which together deal the caster's weapon damage times a factor. Stops when
/// the target dies.
class WeaponDamageOvertime : public OneTimeDamageWeaponPercent {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float duration = 5;
    int occurCount = 10;
    DESCRIBE(WeaponDamageOvertime, (OneTimeDamageWeaponPercent), duration, occurCount)
};

/// Several hits, such as those of a poison. The damage of each is a random value between the minimum and the maximum in
/// damageInfo. Units do not regenerate while they have this effect.
class DamageOvertime : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DamageInfo damageInfo;
    int occurCount = 10;
    float damageInterval = 2;
    DESCRIBE(DamageOvertime, (MagicFragment), damageInfo, occurCount, damageInterval)
};
