#include "battlefield/CategoryUpgrades.h"

#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/BoughtUpgrades.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "records/UnitData.h"
#include "records/UpgradeItem.h"

namespace {
constexpr int LEVELS = 5;

/// Adds a setting, unless the line already has one of the same type.
void AddUpgrade(UpgradeSettings& line, const LevelUp::UpgradeSetting& setting) {
    if (!Helper::FindByMember(line, &LevelUp::UpgradeSetting::type, setting.type)) line.push_back(setting);
}
}  // namespace

void CategoryUpgrades::SetupUnitCategoryUpgrades() {
    lines = {};
    const UnitData* unitData = MainController::UnitData();
    if (!unitData) return;
    const int highest = MainController::Mode() == GameMode::Challenge ? MaxUpgradeLevelCH() : LEVELS;
    int place = 0;
    for (const UnitData::UpgradeData& upgrade : unitData->upgradeDatas) {
        if (place++ % LEVELS >= highest || !BoughtUpgrades::Has(upgrade.item)) continue;
        UpgradeSettings& line = lines[static_cast<int>(upgrade.category)];
        for (const LevelUp::UpgradeSetting& setting : upgrade.upgrades) AddUpgrade(line, setting);
    }
}

const UpgradeSettings& CategoryUpgrades::Bought(UnitCategory category) {
    static constexpr auto LINES =
        std::to_array<const UpgradeSettings& (*)()>({&GameController::WarriorUpgrades, &GameController::RangedUpgrades,
                                                     &GameController::MagicUpgrades, &GameController::StealthUpgrades});
    return LINES[static_cast<int>(category)]();
}

bool CategoryUpgrades::IsBought(UnitCategory category, UpgradeType type) {
    return Helper::FindByMember(Bought(category), &LevelUp::UpgradeSetting::type, type);
}

bool CategoryUpgrades::IsBoughtForAny(UpgradeType type) {
    using enum UnitCategory;
    return IsBought(Warrior, type) || IsBought(Ranged, type) || IsBought(Magic, type) || IsBought(Stealth, type);
}

int CategoryUpgrades::MaxUpgradeLevelCH() {
    const int highest = SceneInfoController::ActiveSceneInfo().challengePanel.maxUpgradeLevel;
    return highest > 0 ? highest : LEVELS;
}
