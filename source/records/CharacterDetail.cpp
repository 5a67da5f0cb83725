#include "records/CharacterDetail.h"

#include <boost/mp11.hpp>
#include <cmath>

ValueRange operator*(ValueRange range, float factor) {
    const auto multiply = [&](int bound) {
        return static_cast<int>(std::nearbyint(static_cast<float>(bound) * factor));
    };
    return {multiply(range.min), multiply(range.max)};
}

std::string ValueRange::Text() const { return std::to_string(min) + "~" + std::to_string(max); }

namespace {
/// Whether the base value of a stat has been set. 0 means that it has not. This version is for stats of the type `int`.
bool HasBaseValue(const CharacterDetail&, int base) { return base != 0; }
/// The same for stats of the type `float`. One of them is an exception: the base value of the ailment resistance counts
/// as set even if it is 0.
bool HasBaseValue(const CharacterDetail& detail, const float& base) {
    // `base` refers to one of the members of `detail`. Its address tells which one.
    const bool isAilmentResistance = &base == &detail.baseAilmentResistance;
    return isAilmentResistance || base != 0;
}
/// The base of the melee range only needs a minimum.
bool HasBaseValue(const CharacterDetail& detail, const ValueRange& base) {
    const bool isMeleeRange = &base == &detail.baseMeleeValueRange;
    return base.min != 0 && (base.max != 0 || isMeleeRange);
}

bool IsPositiveBase(float base) { return base > 0; }
bool IsPositiveBase(ValueRange base) { return base.max > 0; }

/// Returns the value of a stat with all bonuses. If the base value has not been set yet, the current value becomes the
/// base.
template <class T, class M>
T CalculateStat(CharacterDetail& detail, const T& currentValue, T& base, const T& bonus, M factor) {
    if (!HasBaseValue(detail, base)) base = currentValue;
    return (base + bonus) * factor;
}

/// Calls `visit` with the four numbers of each stat: current value, base, bonus and factor.
template <class Visit>
void ForEachStat(CharacterDetail& detail, Visit visit) {
    // The members are the current values of all stats, then all bases, all bonuses and all factors. If there were 10
    // stats, the members 3, 13, 23 and 33 would belong to the same stat.
    using Members = boost::describe::describe_members<CharacterDetail, boost::describe::mod_public>;
    constexpr std::size_t STAT_COUNT = boost::mp11::mp_size<Members>::value / 4;
    // A loop at compile time: `statIndex` runs from 0 to STAT_COUNT - 1. `mp_at_c` finds a member by its index.
    boost::mp11::mp_for_each<boost::mp11::mp_iota_c<STAT_COUNT>>([&](auto statIndex) {
        auto& currentValue = detail.*boost::mp11::mp_at_c<Members, statIndex>::pointer;
        auto& base = detail.*boost::mp11::mp_at_c<Members, statIndex + STAT_COUNT>::pointer;
        auto& bonus = detail.*boost::mp11::mp_at_c<Members, statIndex + 2 * STAT_COUNT>::pointer;
        auto& factor = detail.*boost::mp11::mp_at_c<Members, statIndex + 3 * STAT_COUNT>::pointer;
        visit(currentValue, base, bonus, factor);
    });
}
}  // namespace

void CharacterDetail::Init() {
    ForEachStat(*this, [](auto& currentValue, auto& base, auto&, auto&) { base = currentValue; });
}

void CharacterDetail::ResetCurrentState() {
    ForEachStat(*this, [&](auto& currentValue, auto& base, auto& bonus, auto& factor) {
        currentValue = CalculateStat(*this, currentValue, base, bonus, factor);
    });
}

void CharacterDetail::ResetToDefault() {
    ForEachStat(*this, [](auto& currentValue, auto& base, auto& bonus, auto& factor) {
        if (IsPositiveBase(base)) currentValue = base;
        bonus = {};
        factor = 1;
    });
}

#define STAT(Type, Operation, now, Stat) \
    Type CharacterDetail::Operation() { return CalculateStat(*this, now, base##Stat, mod##Stat, mtp##Stat); }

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
