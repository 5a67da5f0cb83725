#pragma once

#include <algorithm>
#include <vector>

#include "engine/data/Describe.h"

/// The stats and abilities that a buff can change.
ENUM(BuffType, AttackDamagePercent, Attack, AttackValueRange, Accuracy, Health, Mana, Melee, MeleeValueRange, Exp, Luck,
     EvadeRate, EvadeRateRanged, Defense, RangedDefense, MagicDefense, AttackSpeed, CoolDownSpeed, CoolDownSpeedRanged,
     SplashDamage, HealthRegen, CriticalRate, CriticalDamageRate, ReviveRequirement, AttackRadius, Tankability,
     MovementSpeedPercent, SilentAll, Stun, Frost, IsAttackAble, ForkAttack)

/// A buff or a debuff: which stat or ability of a character it changes, and by how much.
struct StatInfo {
    BuffType affectedStat = BuffType::AttackDamagePercent;
    float increStatValue = 0;
    /// Only for ForkAttack, a buff with which a unit also shoots at other enemies. The chance of each of these extra
    /// shots, in percent.
    int onGoingBuffPercent = 0;
    bool operator==(const StatInfo&) const = default;
    DESCRIBE(StatInfo, (), affectedStat, increStatValue, onGoingBuffPercent)
};

/// Removes a buff from the list of buffs that a character has now. Returns false if the buff is not in the list. For
/// example, the character may have died and lost all its buffs.
inline bool RemoveReceivedBuff(std::vector<StatInfo>& receivedBuffs, const StatInfo& buff) {
    const auto found = std::ranges::find(receivedBuffs, buff);
    if (found == receivedBuffs.end()) return false;
    receivedBuffs.erase(found);
    return true;
}
