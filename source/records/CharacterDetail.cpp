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
/// The resistance may start at 0, so a base of 0 is valid there.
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

/// Calls `visit` with the four numbers of each stat. The record lists all current values first, then all base, mod and
/// mtp values, each time in the same order.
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

#define STAT(Type, Operation, now, Stat) \
    Type CharacterDetail::Operation() { return Value(*this, now, base##Stat, mod##Stat, mtp##Stat); }

STAT(int, Health, health, Health);
STAT(int, Mana, mana, Mana);
STAT(int, Attack, attack, Attack);
STAT(ValueRange, AttackValueRange, attackValueRange, AttackValueRange);
STAT(int, Melee, melee, Melee);
STAT(ValueRange, MeleeValueRange, meleeValueRange, MeleeValueRange);
STAT(int, Exp, exp, Exp);
STAT(float, Accuracy, accuracy, Accuracy);
STAT(float, DoubleAccuracy, doubleAccuracy, DoubleAccuracy);
STAT(float, Luck, luck, Luck);
STAT(float, EvadeRate, evadeRate, EvadeRate);
STAT(float, EvadeRateRange, evadeRate_range, EvadeRate_range);
STAT(float, Defense, defense, Defense);
STAT(float, RangeDefense, rangeDefense, RangeDefense);
STAT(float, MagDefense, magDefense, MagDefense);
STAT(float, AttackSpeed, attackSpeed, AttackSpeed);
STAT(float, CoolDownSpeed, coolDownSpeed, CoolDownSpeed);
STAT(float, CoolDownSpeedRange, coolDownSpeed_range, CoolDownSpeed_range);
STAT(float, SplashDamagePercentage, splashDamagePercentage, SplashDamagePercentage);
STAT(float, HealthRegenPercentage, healthRegenPercentage, HealthRegenPercentage);
STAT(float, ReviveRequirement, reviveRequirement, ReviveRequirement);
STAT(float, CriticalRate, criticalRate, CriticalRate);
STAT(float, CriticalTrueDamageRate, criticalTrueDamageRate, CriticalTrueDamageRate);
STAT(float, CriticalDamageRate, criticalDamageRate, CriticalDamageRate);
STAT(float, AilmentResistance, ailmentResistance, AilmentResistance);

#undef STAT
