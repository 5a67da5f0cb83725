#pragma once

#include <array>
#include <vector>

#include "records/CharacterDetail.h"
#include "records/LevelUp.h"
#include "records/UpgradeItem.h"

/// What one line of the upgrade facility gives in this battle: one setting of each type.
struct UpgradeSettings : std::vector<LevelUp::UpgradeSetting> {
    using vector::vector;
};

/// The upgrades that the player has bought, as this battle's units and skills take them.
class CategoryUpgrades {
public:
    /// Reads them anew. Of a type that several levels of a line have, the lowest level's counts.
    void SetupUnitCategoryUpgrades();
    const UpgradeSettings& Line(UnitCategoryUpgrade line) const { return lines[static_cast<int>(line)]; }
    /// In the running battle, for units of a category.
    static const UpgradeSettings& Bought(UnitCategory category);
    static bool IsBought(UnitCategory category, UpgradeType type);
    static bool IsBoughtForAny(UpgradeType type);
    /// The highest level that counts: 5, or less in a challenge.
    static int MaxUpgradeLevelCH();

private:
    std::array<UpgradeSettings, 7> lines;
};
