#include "units/UpgradeController.h"

#include "core/Helper.h"

DESCRIBED_BEHAVIOUR(UpgradeController);

const LevelUp* UpgradeController::GetUpgradeByLevel(int level) const {
    return Helper::FindByMember(levelUps, &LevelUp::toLevel, level);
}

/// Sets how an upgrade changes its stat, for all upgrades whose data do not say so. Otherwise these change nothing.
void UpgradeController::UpdateData() {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    for (LevelUp& level : levelUps)
        for (LevelUp::UpgradeSetting& upgrade : level.upgrades)
            if (upgrade.valueType == ValueType::None)
                upgrade.valueType = upgrade.isMultiplier ? ValueType::Multi : ValueType::Replace;
}

/// Returns a stat after an upgrade, multiplied by `multiplier`. If the stat is one end of a range, `rangeEnd` is 0 for
/// the minimum or 1 for the maximum. Otherwise it is -1.
float UpgradeController::UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier,
                                            int rangeEnd) {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    const float operand = rangeEnd < 0 ? setting.value : setting.values.at(rangeEnd);
    switch (setting.valueType) {
        case ValueType::Replace:
            value = operand;
            break;
        case ValueType::Multi:
            value *= operand;
            break;
        case ValueType::Add:
            value += operand;
            break;
        case ValueType::None:
            break;
    }
    return value * multiplier;
}

int UpgradeController::UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier,
                                          int rangeEnd) {
    return Helper::round(UpgradeChangeValue(static_cast<float>(value), setting, multiplier, rangeEnd));
}

ValueRange UpgradeController::UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                                 float multiplier) {
    return {UpgradeChangeValue(range.min, setting, multiplier, /*rangeEnd=*/0),
            UpgradeChangeValue(range.max, setting, multiplier, /*rangeEnd=*/1)};
}
