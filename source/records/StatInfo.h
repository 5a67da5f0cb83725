#pragma once

#include <algorithm>
#include <vector>

#include "engine/data/Describe.h"

/// What a buff can change.
ENUM(BuffType, AttackDamagePercent, Attack, AttackValueRange, Accuracy, Health, Mana, Melee, MeleeValueRange, Exp, Luck,
     EvadeRate, EvadeRateRanged, Defense, RangedDefense, MagicDefense, AttackSpeed, CoolDownSpeed, CoolDownSpeedRanged,
     SplashDamage, HealthRegen, CriticalRate, CriticalDamageRate, ReviveRequirement, AttackRadius, Tankability,
     MovementSpeedPercent, SilentAll, Stun, Frost, IsAttackAble, ForkAttack)

/// A buff or a debuff.
struct StatInfo {
    BuffType affectedStat = BuffType::AttackDamagePercent;
    float increStatValue = 0;
    int onGoingBuffPercent = 0;  // for ForkAttack: the chance in percent that another enemy is shot at, too
    bool operator==(const StatInfo&) const = default;
    DESCRIBE(StatInfo, (), affectedStat, increStatValue, onGoingBuffPercent)
};

/// Removes a buff from the buffs that a character has received in its present life. Returns false if the buff is not
/// among them, because the character received it in an earlier life.
inline bool RemoveReceivedBuff(std::vector<StatInfo>& receivedBuffs, const StatInfo& buff) {
    const auto found = std::ranges::find(receivedBuffs, buff);
    if (found == receivedBuffs.end()) return false;
    receivedBuffs.erase(found);
    return true;
}
