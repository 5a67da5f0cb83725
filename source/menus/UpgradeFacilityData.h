#pragma once

#include <span>
#include <string>

#include "records/UpgradeItem.h"

/// An upgrade as the upgrade screen offers it. The values come from `Data/UnitData`, which also defines what the
/// upgrade does.
struct UpgradeFacilityData {
    UpgradeItem upgradeItem;
    std::string title{};
    std::string iconSpriteName{};  // unit upgrades have two sprites each, with "_on" and "_off" added
    int cost = 0;                  // in stars
    std::string description{};

    /// The number of upgrades in each line.
    static constexpr int UPGRADES_PER_LINE = 5;
    constexpr int Tier() const { return static_cast<int>(upgradeItem) % UPGRADES_PER_LINE + 1; }
    constexpr UnitCategoryUpgrade Line() const {
        return static_cast<UnitCategoryUpgrade>(static_cast<int>(upgradeItem) / UPGRADES_PER_LINE);
    }

    /// Returns all upgrades in the order of `UpgradeItem`.
    static std::span<const UpgradeFacilityData> Datas();
    /// Returns the upgrade that comes next when `boughtCount` upgrades of a line have been bought, or the last one if
    /// the line is complete.
    static const UpgradeFacilityData& NextUpgrade(UnitCategoryUpgrade line, int boughtCount);
};
