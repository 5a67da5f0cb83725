#include "battlefield/CategoryUpgrades.h"

#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/BoughtUpgrades.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "records/UnitData.h"
#include "records/UpgradeItem.h"

namespace {
constexpr int UPGRADE_LEVELS_PER_CATEGORY = 5;

/// Adds a setting, unless the category already has one of the same type.
void AddUpgrade(UpgradeSettings& settings, const LevelUp::UpgradeSetting& newSetting) {
    if (!Helper::FindByMember(settings, &LevelUp::UpgradeSetting::type, newSetting.type))
        settings.push_back(newSetting);
}
}  // namespace

/// Collects the settings of all upgrades that the player has bought. A challenge may ignore those above a certain
/// level.
void CategoryUpgrades::SetupUnitCategoryUpgrades() {
    settingsByCategory = {};
    const UnitData* unitData = MainController::UnitData();
    if (!unitData) return;
    const int maxLevel =
        MainController::Mode() == GameMode::Challenge ? MaxUpgradeLevelCH() : UPGRADE_LEVELS_PER_CATEGORY;
    int upgradeIndex = 0;  // the list has five levels of each category, one after the other
    for (const UnitData::UpgradeData& upgrade : unitData->upgradeDatas) {
        const int levelIndex = upgradeIndex++ % UPGRADE_LEVELS_PER_CATEGORY;
        const bool countsInBattle = levelIndex < maxLevel && BoughtUpgrades::Has(upgrade.item);
        if (!countsInBattle) continue;
        UpgradeSettings& settings = settingsByCategory[static_cast<int>(upgrade.category)];
        for (const LevelUp::UpgradeSetting& setting : upgrade.upgrades) AddUpgrade(settings, setting);
    }
}

const UpgradeSettings& CategoryUpgrades::BoughtSettings(UnitCategory category) {
    static constexpr auto SETTINGS_GETTERS =
        std::to_array<const UpgradeSettings& (*)()>({&GameController::WarriorUpgrades, &GameController::RangedUpgrades,
                                                     &GameController::MagicUpgrades, &GameController::StealthUpgrades});
    return SETTINGS_GETTERS[static_cast<int>(category)]();
}

bool CategoryUpgrades::IsBought(UnitCategory category, UpgradeType type) {
    return Helper::FindByMember(BoughtSettings(category), &LevelUp::UpgradeSetting::type, type);
}

bool CategoryUpgrades::IsBoughtForAny(UpgradeType type) {
    using enum UnitCategory;
    return IsBought(Warrior, type) || IsBought(Ranged, type) || IsBought(Magic, type) || IsBought(Stealth, type);
}

/// Returns the highest upgrade level that has an effect in a challenge.
int CategoryUpgrades::MaxUpgradeLevelCH() {
    const int stageLimit = SceneInfoController::ActiveSceneInfo().challengePanel.maxUpgradeLevel;
    return stageLimit > 0 ? stageLimit : UPGRADE_LEVELS_PER_CATEGORY;
}
