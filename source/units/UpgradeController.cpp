#include "units/UpgradeController.h"

#include "core/Helper.h"

DESCRIBED_BEHAVIOUR(UpgradeController);

const LevelUp* UpgradeController::GetUpgradeByLevel(int level) const {
    return Helper::FindByMember(levelUps, &LevelUp::toLevel, level);
}

/// Sets how an upgrade changes its value, for all upgrades whose data do not say so.
void UpgradeController::UpdateData() {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    for (LevelUp& level : levelUps)
        for (LevelUp::UpgradeSetting& upgrade : level.upgrades)
            if (upgrade.valueType == ValueType::None)
                upgrade.valueType = upgrade.isMultiplier ? ValueType::Multi : ValueType::Replace;
}

/// Returns a value after an upgrade. `valueIndex` selects one of the upgrade's `values`; -1 selects its single `value`.
float UpgradeController::UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier,
                                            int valueIndex) {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    const float operand = valueIndex < 0 ? setting.value : setting.values.at(valueIndex);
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
                                          int valueIndex) {
    return Helper::round(UpgradeChangeValue(static_cast<float>(value), setting, multiplier, valueIndex));
}

ValueRange UpgradeController::UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                                 float multiplier) {
    return {UpgradeChangeValue(range.min, setting, multiplier, 0),
            UpgradeChangeValue(range.max, setting, multiplier, 1)};
}
