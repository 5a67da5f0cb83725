#include "menus/UiUnitCollectionController.h"

#include <algorithm>

#include "core/Helper.Lists.h"
#include "core/MainController.h"
#include "persistence/SaveDataController.h"

void UiUnitCollectionController::CheckCompletedLevel(const std::string& levelName) {
    const GameData* data = MainController::GameData();
    if (!data) return;
    for (const GameData::UnitCollection& unit : data->collection.units) {
        const bool isMet = std::any_of(unit.upgradeStats.begin(), unit.upgradeStats.end(),
                                       [&](const auto& stats) { return stats.unlockAtLevel == levelName; });
        if (isMet && !unit.hidden) Helper::AddOnce(SaveDataController::unlockedUnits(), unit.classType);
    }
}
