#pragma once

#include <algorithm>
#include <vector>

#include "engine/data/Describe.h"

/// What an ability can change in somebody.
ENUM(BuffType, AttackDamagePercent, Attack, AttackValueRange, Accuracy, Health, Mana, Melee, MeleeValueRange, Exp, Luck,
     EvadeRate, EvadeRateRanged, Defense, RangedDefense, MagicDefense, AttackSpeed, CoolDownSpeed, CoolDownSpeedRanged,
     SplashDamage, HealthRegen, CriticalRate, CriticalDamageRate, ReviveRequirement, AttackRadius, Tankability,
     MovementSpeedPercent, SilentAll, Stun, Frost, IsAttackAble, ForkAttack)

/// A buff, or its opposite.
struct StatInfo {
    BuffType affectedStat = BuffType::AttackDamagePercent;
    float increStatValue = 0;
    int onGoingBuffPercent = 0;  // what each shot of a ForkAttack deals
    bool operator==(const StatInfo&) const = default;
    DESCRIBE(StatInfo, (), affectedStat, increStatValue, onGoingBuffPercent)
};

/// Takes one back from what a life has been given. False if it was given to an earlier one: it has gone with that.
inline bool TakeBack(std::vector<StatInfo>& given, const StatInfo& buff) {
    const auto found = std::ranges::find(given, buff);
    if (found == given.end()) return false;
    given.erase(found);
    return true;
}
