#pragma once

#include <span>
#include <string>

#include "records/UpgradeItem.h"

/// One upgrade, as it is sold. What it costs and says stands in Data/UnitData, with what it does.
struct UpgradeFacilityData {
    UpgradeItem upgradeItem;
    std::string title{};
    std::string iconSpriteName{};  // the units' upgrades have two pictures each: "..._on" and "..._off"
    int cost = 0;                  // in stars
    std::string description{};

    /// Every line has so many.
    static constexpr int TIERS = 5;
    constexpr int Tier() const { return static_cast<int>(upgradeItem) % TIERS + 1; }
    constexpr UnitCategoryUpgrade Line() const {
        return static_cast<UnitCategoryUpgrade>(static_cast<int>(upgradeItem) / TIERS);
    }

    /// All, in the order of `UpgradeItem`.
    static std::span<const UpgradeFacilityData> Datas();
    /// What comes after so many of a line; the last one if there is nothing more.
    static const UpgradeFacilityData& Next(UnitCategoryUpgrade line, int bought);
};
