#pragma once

#include <array>
#include <vector>

#include "records/CharacterDetail.h"
#include "records/LevelUp.h"
#include "records/UpgradeItem.h"

/// The effects of all upgrades that the player has bought for one category, such as warriors. Contains at most one
/// setting of each type, such as health.
struct UpgradeSettings : std::vector<LevelUp::UpgradeSetting> {
    using vector::vector;
};

/// The upgrades that the player has bought, and their effects on the units and skills of this battle.
class CategoryUpgrades {
public:
    /// Collects the effects of the upgrades that the player has bought. If two upgrades of a category change the same
    /// value, such as health, only the upgrade with the lower level changes this value.
    void SetupUnitCategoryUpgrades();
    const UpgradeSettings& SettingsFor(UnitCategoryUpgrade category) const {
        return settingsByCategory[static_cast<int>(category)];
    }
    /// Returns the effects of the bought upgrades on units of this category, in the running battle.
    static const UpgradeSettings& BoughtSettings(UnitCategory category);
    static bool IsBought(UnitCategory category, UpgradeType type);
    static bool IsBoughtForAny(UpgradeType type);
    /// Returns the highest level of upgrades that have an effect in the game mode Challenge ("CH"). This is 5, unless
    /// the stage sets a limit of its own.
    static int MaxUpgradeLevelCH();

private:
    std::array<UpgradeSettings, 7> settingsByCategory;
};
