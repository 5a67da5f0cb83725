#pragma once

#include <span>
#include <string>

#include "records/UpgradeItem.h"

/// An upgrade that the player can buy on the upgrade screen, with its texts, picture and price. All upgrades are read
/// from the file `Data/UnitData`.
struct UpgradeFacilityData {
    UpgradeItem upgradeItem;
    std::string title{};
    /// The name of the upgrade's sprite. For a unit upgrade, add "_on" to the name if the player has bought the
    /// upgrade, and "_off" if not.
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
    /// Returns the upgrade that follows after the first `boughtCount` upgrades for `line`, a category of units or a
    /// skill. If none follows, returns the last one.
    static const UpgradeFacilityData& NextUpgrade(UnitCategoryUpgrade line, int boughtCount);
};
