#include "persistence/UnlockQueries.h"

#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

namespace ZemHelper {

bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable) {
    const std::vector<GameData::BasicStats>& stats = unitCollection.upgradeStats;
    if (!isEntryAvailable || stats.empty() || !stats.front().unlocked) return false;
    SaveDataController* saveData = SaveDataController::Instance();
    const auto* recruit = saveData ? saveData->GetUnlockedUnitRecruit(unitCollection.classType) : nullptr;
    return !recruit || recruit->owned;
}

/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName) {
    for (const SceneInfoData::Difficulty difficulty : Progress::DIFFICULTIES) {
        const auto* progress = SaveDataController::GetSceneProgress(levelName, difficulty, SceneInfoData::Mode::Story);
        if (!progress) return false;  // no such level; all difficulties have the same ones
        if (progress->isCompleted) return true;
    }
    return false;
}

}  // namespace ZemHelper
