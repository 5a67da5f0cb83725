#pragma once

#include <array>
#include <vector>

#include "records/CharacterDetail.h"
#include "records/LevelUp.h"
#include "records/UpgradeItem.h"

/// The effects in this battle of the upgrades that the player has bought for one category, such as warriors or a group
/// of skills. There is at most one setting of each type.
struct UpgradeSettings : std::vector<LevelUp::UpgradeSetting> {
    using vector::vector;
};

/// The upgrades that the player has bought, as they apply to the units and skills of this battle.
class CategoryUpgrades {
public:
    /// Reads the bought upgrades again. If several levels of a category have a setting of the same type, only the
    /// setting of the lowest level is used.
    void SetupUnitCategoryUpgrades();
    const UpgradeSettings& SettingsFor(UnitCategoryUpgrade category) const {
        return settingsByCategory[static_cast<int>(category)];
    }
    /// Returns the upgrades for units of a category in the running battle.
    static const UpgradeSettings& BoughtSettings(UnitCategory category);
    static bool IsBought(UnitCategory category, UpgradeType type);
    static bool IsBoughtForAny(UpgradeType type);
    /// The highest upgrade level that has an effect in a challenge: 5, or less if the stage says so.
    static int MaxUpgradeLevelCH();

private:
    std::array<UpgradeSettings, 7> settingsByCategory;
};
