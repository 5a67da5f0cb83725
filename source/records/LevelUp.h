#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// The stats that an upgrade can change.
ENUM(UpgradeType, Health, Mana, Attack, AttackValueRange, Melee, MeleeValueRange, Exp, Accuracy, Luck, EvadeRate,
     EvadeRateRanged, Defense, RangedDefense, MagicDefense, AttackSpeed, CoolDownSpeed, CoolDownSpeedRanged,
     SplashDamage, HealthRegen, CriticalRate, CriticalDamageRate, ReviveRequirement, AttackRadius, Tankability,
     AilmentResistance, MoveSpeed, DoubleAccuracy, LevelUpCostMultiplier, CriticalAttackMultiplier,
     CriticalTrueDamageRate, AttackType, SkillCoolDown, DebuffDuration)

/// What a unit gains when it reaches a level.
struct LevelUp {
    struct UpgradeSetting {
        NESTED_ENUM(ValueType, None, Replace, Multi, Add)

        UpgradeType type = UpgradeType::Health;
        float value = 0;
        std::vector<float> values;  // used instead of `value` if the stat is a range: minimum and maximum
        bool isMultiplier = false;
        ValueType valueType = ValueType::None;
        DESCRIBE(UpgradeSetting, (), type, value, values, isMultiplier, valueType)
    };

    std::string name;
    int toLevel = 0;
    Unread<int> expRequired;
    int manaRequired = 0;
    std::vector<UpgradeSetting> upgrades;
    DESCRIBE(LevelUp, (), name, toLevel, expRequired, manaRequired, upgrades)

    /// Returns how reaching the level changes this stat, or null if it does not change it.
    const UpgradeSetting* GetUpgrade(UpgradeType type) const {
        for (const UpgradeSetting& upgrade : upgrades)
            if (upgrade.type == type) return &upgrade;
        return nullptr;
    }
};
