#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "records/LevelUp.h"
#include "records/UpgradeItem.h"

/// The upgrades that the player can buy for units and for the Summoner's skills, with their prices and effects.
struct UnitData {
    struct UpgradeData {
        std::string name, description, remarks;
        UnitCategoryUpgrade category = UnitCategoryUpgrade::WARRIOR;
        UpgradeItem item = UpgradeItem::WARRIOR_1;
        std::string picture;
        int cost = 0;  // price of the upgrade in stars
        std::vector<LevelUp::UpgradeSetting> upgrades;
        DESCRIBE(UpgradeData, (), name, description, remarks, category, item, picture, cost, upgrades)
    };

    /// All upgrades, in the order of UpgradeItem: the five tiers for warriors, then the five for ranged units, and so
    /// on.
    std::vector<UpgradeData> upgradeDatas;
    DESCRIBE(UnitData, (), upgradeDatas)

    static std::unique_ptr<UnitData> Load();
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<UnitData>();
