#include "records/CharacterDetail.h"

#include <boost/mp11.hpp>
#include <cmath>

ValueRange operator*(ValueRange range, float factor) {
    const auto times = [&](int bound) { return static_cast<int>(std::nearbyint(static_cast<float>(bound) * factor)); };
    return {times(range.min), times(range.max)};
}

std::string ValueRange::Text() const { return std::to_string(min) + "~" + std::to_string(max); }

namespace {
bool HasBase(const CharacterDetail&, int base) { return base != 0; }
/// Resistance grows from nothing.
bool HasBase(const CharacterDetail& detail, const float& base) {
    return base != 0 || &base == &detail.baseAilmentResistance;
}
bool HasBase(const CharacterDetail& detail, const ValueRange& base) {
    return base.min != 0 && (base.max != 0 || &base == &detail.baseMeleeValueRange);
}

bool IsPositive(float base) { return base > 0; }
bool IsPositive(ValueRange base) { return base.max > 0; }

template <class T, class M>
T Value(CharacterDetail& detail, const T& now, T& base, const T& mod, M mtp) {
    if (!HasBase(detail, base)) base = now;
    return (base + mod) * mtp;
}

/// Shows the four numbers of each stat to somebody. The record lists them stat by stat, four times.
template <class Visit>
void EachStat(CharacterDetail& detail, Visit visit) {
    using Members = boost::describe::describe_members<CharacterDetail, boost::describe::mod_public>;
    constexpr std::size_t STATS = boost::mp11::mp_size<Members>::value / 4;
    boost::mp11::mp_for_each<boost::mp11::mp_iota_c<STATS>>([&](auto stat) {
        visit(detail.*boost::mp11::mp_at_c<Members, stat>::pointer,
              detail.*boost::mp11::mp_at_c<Members, stat + STATS>::pointer,
              detail.*boost::mp11::mp_at_c<Members, stat + 2 * STATS>::pointer,
              detail.*boost::mp11::mp_at_c<Members, stat + 3 * STATS>::pointer);
    });
}
}  // namespace

void CharacterDetail::Init() {
    EachStat(*this, [](auto& now, auto& base, auto&, auto&) { base = now; });
}

void CharacterDetail::ResetCurrentState() {
    EachStat(*this, [&](auto& now, auto& base, auto& mod, auto& mtp) { now = Value(*this, now, base, mod, mtp); });
}

void CharacterDetail::ResetToDefault() {
    EachStat(*this, [](auto& now, auto& base, auto& mod, auto& mtp) {
        if (IsPositive(base)) now = base;
        mod = {};
        mtp = 1;
    });
}

int CharacterDetail::Health() { return Value(*this, health, baseHealth, modHealth, mtpHealth); }
int CharacterDetail::Mana() { return Value(*this, mana, baseMana, modMana, mtpMana); }
int CharacterDetail::Attack() { return Value(*this, attack, baseAttack, modAttack, mtpAttack); }
ValueRange CharacterDetail::AttackValueRange() {
    return Value(*this, attackValueRange, baseAttackValueRange, modAttackValueRange, mtpAttackValueRange);
}
int CharacterDetail::Melee() { return Value(*this, melee, baseMelee, modMelee, mtpMelee); }
ValueRange CharacterDetail::MeleeValueRange() {
    return Value(*this, meleeValueRange, baseMeleeValueRange, modMeleeValueRange, mtpMeleeValueRange);
}
int CharacterDetail::Exp() { return Value(*this, exp, baseExp, modExp, mtpExp); }
float CharacterDetail::Accuracy() { return Value(*this, accuracy, baseAccuracy, modAccuracy, mtpAccuracy); }
float CharacterDetail::DoubleAccuracy() {
    return Value(*this, doubleAccuracy, baseDoubleAccuracy, modDoubleAccuracy, mtpDoubleAccuracy);
}
float CharacterDetail::Luck() { return Value(*this, luck, baseLuck, modLuck, mtpLuck); }
float CharacterDetail::EvadeRate() { return Value(*this, evadeRate, baseEvadeRate, modEvadeRate, mtpEvadeRate); }
float CharacterDetail::EvadeRateRange() {
    return Value(*this, evadeRate_range, baseEvadeRate_range, modEvadeRate_range, mtpEvadeRate_range);
}
float CharacterDetail::Defense() { return Value(*this, defense, baseDefense, modDefense, mtpDefense); }
float CharacterDetail::RangeDefense() {
    return Value(*this, rangeDefense, baseRangeDefense, modRangeDefense, mtpRangeDefense);
}
float CharacterDetail::MagDefense() { return Value(*this, magDefense, baseMagDefense, modMagDefense, mtpMagDefense); }
float CharacterDetail::AttackSpeed() {
    return Value(*this, attackSpeed, baseAttackSpeed, modAttackSpeed, mtpAttackSpeed);
}
float CharacterDetail::CoolDownSpeed() {
    return Value(*this, coolDownSpeed, baseCoolDownSpeed, modCoolDownSpeed, mtpCoolDownSpeed);
}
float CharacterDetail::CoolDownSpeedRange() {
    return Value(*this, coolDownSpeed_range, baseCoolDownSpeed_range, modCoolDownSpeed_range, mtpCoolDownSpeed_range);
}
float CharacterDetail::SplashDamagePercentage() {
    return Value(*this, splashDamagePercentage, baseSplashDamagePercentage, modSplashDamagePercentage,
                 mtpSplashDamagePercentage);
}
float CharacterDetail::HealthRegenPercentage() {
    return Value(*this, healthRegenPercentage, baseHealthRegenPercentage, modHealthRegenPercentage,
                 mtpHealthRegenPercentage);
}
float CharacterDetail::ReviveRequirement() {
    return Value(*this, reviveRequirement, baseReviveRequirement, modReviveRequirement, mtpReviveRequirement);
}
float CharacterDetail::CriticalRate() {
    return Value(*this, criticalRate, baseCriticalRate, modCriticalRate, mtpCriticalRate);
}
float CharacterDetail::CriticalTrueDamageRate() {
    return Value(*this, criticalTrueDamageRate, baseCriticalTrueDamageRate, modCriticalTrueDamageRate,
                 mtpCriticalTrueDamageRate);
}
float CharacterDetail::CriticalDamageRate() {
    return Value(*this, criticalDamageRate, baseCriticalDamageRate, modCriticalDamageRate, mtpCriticalDamageRate);
}
float CharacterDetail::AilmentResistance() {
    return Value(*this, ailmentResistance, baseAilmentResistance, modAilmentResistance, mtpAilmentResistance);
}
