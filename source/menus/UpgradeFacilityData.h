#pragma once

#include <span>
#include <string>

#include "records/UpgradeItem.h"

/// An upgrade that the player can buy on the upgrade screen, with its texts, picture and price. They are read from the
/// file `Data/UnitData`, which also defines what the upgrades for units do.
struct UpgradeFacilityData {
    UpgradeItem upgradeItem;
    std::string title{};
    /// The name of the upgrade's sprite. Upgrades for units have two sprites. To get their names, add "_on" for a
    /// bought upgrade, and "_off" for one that has not been bought.
    std::string iconSpriteName{};
    int cost = 0;  // in stars
    std::string description{};

    /// The number of upgrades in a line: a series of upgrades for the same units or the same skill.
    static constexpr int UPGRADES_PER_LINE = 5;
    constexpr int Tier() const { return static_cast<int>(upgradeItem) % UPGRADES_PER_LINE + 1; }
    constexpr UnitCategoryUpgrade Line() const {
        return static_cast<UnitCategoryUpgrade>(static_cast<int>(upgradeItem) / UPGRADES_PER_LINE);
    }

    /// Returns all upgrades in the order of `UpgradeItem`.
    static std::span<const UpgradeFacilityData> Datas();
    /// Returns the upgrade that the player can buy next in this line, a series of upgrades. `boughtCount` is the number
    /// of upgrades that he already has in the line. If he has all, returns the last one.
    static const UpgradeFacilityData& NextUpgrade(UnitCategoryUpgrade line, int boughtCount);
};
