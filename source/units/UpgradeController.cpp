#include "units/UpgradeController.h"

#include "core/Helper.h"

DESCRIBED_BEHAVIOUR(UpgradeController);

const LevelUp* UpgradeController::GetUpgradeByLevel(int level) const {
    return Helper::FindByMember(levelUps, &LevelUp::toLevel, level);
}

void UpgradeController::UpdateData() {
    using Way = LevelUp::UpgradeSetting::ValueType;
    for (LevelUp& level : levelUps)
        for (LevelUp::UpgradeSetting& upgrade : level.upgrades)
            if (upgrade.valueType == Way::None) upgrade.valueType = upgrade.isMultiplier ? Way::Multi : Way::Replace;
}

float UpgradeController::UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier,
                                            int end) {
    using Way = LevelUp::UpgradeSetting::ValueType;
    const float operand = end < 0 ? setting.value : setting.values.at(end);
    switch (setting.valueType) {
        case Way::Replace:
            value = operand;
            break;
        case Way::Multi:
            value *= operand;
            break;
        case Way::Add:
            value += operand;
            break;
        case Way::None:
            break;
    }
    return value * multiplier;
}

int UpgradeController::UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier,
                                          int end) {
    return Helper::round(UpgradeChangeValue(static_cast<float>(value), setting, multiplier, end));
}

ValueRange UpgradeController::UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                                 float multiplier) {
    return {UpgradeChangeValue(range.min, setting, multiplier, 0),
            UpgradeChangeValue(range.max, setting, multiplier, 1)};
}
