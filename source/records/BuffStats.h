#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

#include "records/CharacterDetail.h"
#include "records/StatInfo.h"

/// Describes how a buff changes a stat. Buffs that are not in BUFF_STATS do more than change a number; units and
/// enemies handle them in their own code.
struct BuffStat {
    enum class How : std::uint8_t { Adds, Multiplies };
    enum class Whose : std::uint8_t { Everybody, Units };  // some buffs have no effect on enemies

    BuffType type;
    float CharacterDetail::*stat;
    How how = How::Adds;
    Whose whose = Whose::Everybody;

    /// Returns null if this buff does not change a stat. Pass Whose::Units for a unit. For an enemy pass
    /// Whose::Everybody: buffs that have no effect on enemies then return null, too.
    static const BuffStat* Of(BuffType type, Whose whose);
    static float Factor(float value, bool isGiven) { return isGiven ? 1 + value : 1 / (1 + value); }
    /// Applies the buff (`isGiven`), or removes it again.
    void Change(CharacterDetail& detail, float value, bool isGiven) const {
        if (how == How::Multiplies)
            detail.*stat *= Factor(value, isGiven);
        else
            detail.*stat += isGiven ? value : -value;
    }
};

inline constexpr BuffStat BUFF_STATS[] = {
    {BuffType::AttackDamagePercent, &CharacterDetail::mtpAttackValueRange},
    {BuffType::Accuracy, &CharacterDetail::modAccuracy},
    {BuffType::EvadeRate, &CharacterDetail::modEvadeRate},
    {BuffType::EvadeRateRanged, &CharacterDetail::modEvadeRate_range},
    {BuffType::Defense, &CharacterDetail::modDefense},
    {BuffType::RangedDefense, &CharacterDetail::modRangeDefense},
    {BuffType::MagicDefense, &CharacterDetail::modMagDefense},
    {BuffType::SplashDamage, &CharacterDetail::modSplashDamagePercentage, BuffStat::How::Adds, BuffStat::Whose::Units},
    {BuffType::CriticalRate, &CharacterDetail::modCriticalRate},
    {BuffType::AttackSpeed, &CharacterDetail::mtpAttackSpeed, BuffStat::How::Multiplies, BuffStat::Whose::Units},
    {BuffType::CoolDownSpeed, &CharacterDetail::mtpCoolDownSpeed, BuffStat::How::Multiplies},
    {BuffType::CoolDownSpeedRanged, &CharacterDetail::mtpCoolDownSpeed_range, BuffStat::How::Multiplies}};

inline const BuffStat* BuffStat::Of(BuffType type, Whose whose) {
    const auto found = std::ranges::find(BUFF_STATS, type, &BuffStat::type);
    return found == std::end(BUFF_STATS) || found->whose > whose ? nullptr : found;
}
