#include "menus/UpgradeFacilityData.h"

#include <algorithm>
#include <vector>

#include "records/UnitData.h"

namespace {
/// Loads the texts and prices of all upgrades from the file UnitData. Returns them in the order of `UpgradeItem`.
std::vector<UpgradeFacilityData> LoadUpgrades() {
    // Begin with an empty entry for each upgrade, because the file may lack some or have another order.
    std::vector<UpgradeFacilityData> upgrades;
    const auto& enumValues = static_cast<const EnumType&>(TypeOf<UpgradeItem>()).names;
    for (const EnumType::Name& item : enumValues) upgrades.push_back({static_cast<UpgradeItem>(item.number)});
    if (const auto units = UnitData::Load())
        for (const UnitData::UpgradeData& upgrade : units->upgradeDatas)
            upgrades[static_cast<int>(upgrade.item)] = {upgrade.item, upgrade.name, upgrade.picture, upgrade.cost,
                                                        upgrade.description};
    return upgrades;
}
}  // namespace

std::span<const UpgradeFacilityData> UpgradeFacilityData::Datas() {
    static const std::vector<UpgradeFacilityData> upgrades = LoadUpgrades();
    return upgrades;
}

const UpgradeFacilityData& UpgradeFacilityData::NextUpgrade(UnitCategoryUpgrade line, int boughtCount) {
    return Datas()[static_cast<int>(line) * UPGRADES_PER_LINE + std::clamp(boughtCount, 0, UPGRADES_PER_LINE - 1)];
}
