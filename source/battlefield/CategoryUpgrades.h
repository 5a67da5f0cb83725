#pragma once

#include <array>
#include <vector>

#include "records/CharacterDetail.h"
#include "records/LevelUp.h"
#include "records/UpgradeItem.h"

/// The settings that one upgrade line gives in this battle, one of each type.
struct UpgradeSettings : std::vector<LevelUp::UpgradeSetting> {
    using vector::vector;
};

/// The upgrades that the player has bought, as they apply to the units and skills of this battle.
class CategoryUpgrades {
public:
    /// Reads the bought upgrades again. If several levels of a line have settings of one type, the lowest level's
    /// counts.
    void SetupUnitCategoryUpgrades();
    const UpgradeSettings& Line(UnitCategoryUpgrade line) const { return lines[static_cast<int>(line)]; }
    /// Returns the upgrades for units of a category in the running battle.
    static const UpgradeSettings& Bought(UnitCategory category);
    static bool IsBought(UnitCategory category, UpgradeType type);
    static bool IsBoughtForAny(UpgradeType type);
    /// The highest level that counts: 5, or less in a challenge.
    static int MaxUpgradeLevelCH();

private:
    std::array<UpgradeSettings, 7> lines;
};
