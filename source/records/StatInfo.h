#pragma once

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
