#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

#include "records/CharacterDetail.h"
#include "records/StatInfo.h"

/// Describes a simple buff, which only changes one number in `CharacterDetail`. These buffs are listed in BUFF_STATS.
/// The code of units and enemies handles all other buffs.
struct BuffStat {
    enum class Operation : std::uint8_t { Add, Multiply };
    enum class CharacterKind : std::uint8_t { Enemy, Unit };

    BuffType type;
    float CharacterDetail::*stat;
    Operation operation = Operation::Add;
    bool affectsEnemies = true;

    /// Returns the entry of BUFF_STATS for this buff. Returns null if there is none, or if the entry does not
    /// apply to this kind of character.
    static const BuffStat* Find(BuffType type, CharacterKind characterKind);
    static float FactorOf(float value, bool isApplying) { return isApplying ? 1 + value : 1 / (1 + value); }
    /// Applies the buff if `isApplying` is true, otherwise removes it again.
    void ApplyOrRemove(CharacterDetail& detail, float value, bool isApplying) const {
        if (operation == Operation::Multiply)
            detail.*stat *= FactorOf(value, isApplying);
        else
            detail.*stat += isApplying ? value : -value;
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
    {BuffType::SplashDamage, &CharacterDetail::modSplashDamagePercentage, BuffStat::Operation::Add,
     /*affectsEnemies=*/false},
    {BuffType::CriticalRate, &CharacterDetail::modCriticalRate},
    {BuffType::AttackSpeed, &CharacterDetail::mtpAttackSpeed, BuffStat::Operation::Multiply, /*affectsEnemies=*/false},
    {BuffType::CoolDownSpeed, &CharacterDetail::mtpCoolDownSpeed, BuffStat::Operation::Multiply},
    {BuffType::CoolDownSpeedRanged, &CharacterDetail::mtpCoolDownSpeed_range, BuffStat::Operation::Multiply}};

inline const BuffStat* BuffStat::Find(BuffType type, CharacterKind characterKind) {
    const auto found = std::ranges::find(BUFF_STATS, type, &BuffStat::type);
    if (found == std::end(BUFF_STATS)) return nullptr;
    return found->affectsEnemies || characterKind == CharacterKind::Unit ? found : nullptr;
}
