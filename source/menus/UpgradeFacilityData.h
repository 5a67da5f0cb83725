#pragma once

#include <span>
#include <string>

#include "records/UpgradeItem.h"

/// An upgrade as the upgrade screen offers it. The values come from `Data/UnitData`, which also defines what the
/// upgrade does.
struct UpgradeFacilityData {
    UpgradeItem upgradeItem;
    std::string title{};
    /// The name of the upgrade's image. For a unit upgrade, the full name also has the ending "_on" if the upgrade has
    /// been bought, otherwise "_off".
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
