#pragma once

#include <string>

#include "core/GameData.h"
#include "core/Singleton.h"

/// How far the player has come with a level.
struct SceneProgress {
    bool isCompleted = false;
};

/// Keeps the saved games. No slot can be chosen yet, so nothing is known and nothing to be saved.
class SaveDataController : public Singleton<SaveDataController> {
public:
    static void SaveGameData(bool) {}
    const GameData::UnitRecruit* GetUnlockedUnitRecruit(PlayerClassType) const { return nullptr; }
    const SceneProgress* GetSceneProgress(const std::string&, SceneInfoData::Difficulty, SceneInfoData::Mode) const {
        return nullptr;
    }
};
