#include "menus/UpgradeFacilityData.h"

#include <algorithm>
#include <vector>

#include "records/UnitData.h"

namespace {
std::vector<UpgradeFacilityData> Load() {
    std::vector<UpgradeFacilityData> datas;
    for (const EnumType::Name& item : static_cast<const EnumType&>(TypeOf<UpgradeItem>()).names)
        datas.push_back({static_cast<UpgradeItem>(item.number)});
    if (const auto units = UnitData::Load())
        for (const UnitData::UpgradeData& sold : units->upgradeDatas)
            datas[static_cast<int>(sold.item)] = {sold.item, sold.name, sold.picture, sold.cost, sold.description};
    return datas;
}
}  // namespace

std::span<const UpgradeFacilityData> UpgradeFacilityData::Datas() {
    static const std::vector<UpgradeFacilityData> datas = Load();
    return datas;
}

const UpgradeFacilityData& UpgradeFacilityData::Next(UnitCategoryUpgrade line, int bought) {
    return Datas()[static_cast<int>(line) * TIERS + std::clamp(bought, 0, TIERS - 1)];
}
