#include "spells/DamageFragments.h"

#include <algorithm>

#include "battlefield/Character.h"
#include "core/ZemHelper.h"
#include "things/HitDisplayController.h"

DESCRIBED_BEHAVIOUR(IDamageMagicFragment);
DESCRIBED_BEHAVIOUR(OneTimeDamage);
DESCRIBED_BEHAVIOUR(OneTimeDamageWeaponPercent);
DESCRIBED_BEHAVIOUR(WeaponDamageOvertime);
DESCRIBED_BEHAVIOUR(DamageOvertime);

namespace {
constexpr vec3 HIDDEN_POSITION{100000, 0, 100000};
constexpr float HIDDEN_SECONDS_BEFORE_HIT = 2;

IUnitWithHealth* HealthOwner(const Object* target) { return target ? target->Get<IUnitWithHealth>() : nullptr; }
IUnitWithWeapon* WeaponOwner(const Object* caster) { return caster ? caster->Get<IUnitWithWeapon>() : nullptr; }
}  // namespace

void HitTarget(const CastSpellInfo& info, DamageInfo damage, float amount) {
    IUnitWithHealth* unit = HealthOwner(info.target);
    if (!unit) return;
    damage.damage = amount;
    if (info.spellType == SpellType::Area) damage.ableToDodge = false;
    unit->ReduceHealth(damage);
}

float StrongerWeaponDamage(IUnitWithWeapon* owner) {
    return owner ? std::max(owner->GetRangeWeaponDamage(), owner->GetMeleeWeaponDamage()) : 0;
}

// ---- critical hits

void IDamageMagicFragment::ShowCritical(const Object* caster) const {
    if (const auto* unit = caster ? caster->Get<Character>() : nullptr)
        HitDisplayController::DisplayHitMessage(unit, HitDisplayController::HitMessage::Critical, criticalOffset);
}

float IDamageMagicFragment::RollCritical(float damage, const CastSpellInfo& info) const {
    if (!ZemHelper::TrueOrFalse(criticalChance)) return damage;
    ShowCritical(info.caster);
    return damage * criticalRate;
}

// ---- damage with fixed values

/// One hit with a random damage within the range of `damageInfo`.
Sequence OneTimeDamage::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    const float damage = RollCritical(Chance::Between(damageInfo.minDamage, damageInfo.maxDamage), info);
    if (moveOutOfScene && info.target) {  // the target vanishes first, so the player does not see it fall
        info.target->Position(HIDDEN_POSITION);
        co_await Seconds(HIDDEN_SECONDS_BEFORE_HIT);
    }
    damageInfo.attacker = info.caster;
    HitTarget(info, damageInfo, damage);
}

/// Several hits, such as those of a poison. A shield against debuffs blocks them.
Sequence DamageOvertime::Activate(CastSpellInfo info) {
    if (IsShielded(info.target)) co_return;
    if (delay > 0) co_await Seconds(delay);
    damageInfo.attacker = info.caster;
    for (int tick = 0; tick < occurCount; ++tick) {
        HitTarget(info, damageInfo, Chance::Between(damageInfo.minDamage, damageInfo.maxDamage));
        co_await Seconds(damageInterval);
    }
}

// ---- damage by the caster's weapon

/// Returns a random value between damageMultiplier and maxDamageMultiplier. Ignores maxDamageMultiplier if it is nearer
/// to 0 than damageMultiplier, and so also if it has not been set.
float OneTimeDamageWeaponPercent::DamageMultiplier() const {
    const bool hasRange = damageMultiplier > 0   ? maxDamageMultiplier > damageMultiplier
                          : damageMultiplier < 0 ? maxDamageMultiplier < damageMultiplier
                                                 : true;
    return hasRange ? Chance::Between(damageMultiplier, maxDamageMultiplier) : damageMultiplier;
}

/// One hit with the caster's weapon damage times a factor. The hit can also heal the caster.
Sequence OneTimeDamageWeaponPercent::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    // DamageMultiplier chooses the factor, which can be random.
    const float normalDamage = StrongerWeaponDamage(WeaponOwner(info.caster)) * DamageMultiplier();
    float damage = RollCritical(normalDamage, info);

    // For the characters around the main target of a splash, the damage is also multiplied by a fixed factor.
    const bool isBesideMainTarget = info.spellType == SpellType::SplashRipple;
    if (isBesideMainTarget) damage *= damageMultiplier * info.splashMultiplier;

    DamageInfo hit;  // without an attacker, so that the target does not turn against the caster
    hit.damageType = damageInfo.damageType;
    HitTarget(info, hit, damage);

    IUnitWithHealth* caster = healCaster ? HealthOwner(info.caster) : nullptr;
    if (!caster) co_return;
    DamageInfo healing;
    healing.damage = -drainPercent * damage;
    healing.attacker = info.caster;
    caster->ReduceHealth(healing);  // heals, because the damage is negative
}

/// Several hits, which share the damage of the caster's stronger weapon (ranged or melee) times a factor. Ends earlier
/// if the target dies.
Sequence WeaponDamageOvertime::Activate(CastSpellInfo info) {
    const float totalDamage = damageMultiplier * StrongerWeaponDamage(WeaponOwner(info.caster));
    const float damage = totalDamage / static_cast<float>(occurCount);  // of each hit
    if (delay > 0) co_await Seconds(delay);
    DamageInfo hit;
    hit.damageType = damageInfo.damageType;
    hit.isRangeAttack = damageInfo.isRangeAttack;
    hit.attacker = info.caster;
    for (int tick = 0; tick < occurCount; ++tick) {
        IUnitWithHealth* unit = HealthOwner(info.target);
        if (!unit || unit->GetCurrentHp() <= 0) co_return;
        HitTarget(info, hit, RollCritical(damage, info));
        co_await Seconds(duration / static_cast<float>(occurCount));
    }
}
