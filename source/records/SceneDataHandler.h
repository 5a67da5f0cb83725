#pragma once

#include <string>
#include <vector>

#include "records/GameMode.h"

/// The data of a level that is available without loading the level.
struct SceneData {
    std::string name;  // "Level 1"
    std::string nameForDisplay;
    std::string description;
    bool isEndless = false;
    DESCRIBE(SceneData, (), name, nameForDisplay, description, isEndless)
};

/// The levels of one mode and difficulty, in order. Stored as "Levels/Story/Easy/SceneData".
struct SceneDataHandler {
    GameMode mode = GameMode::Story;
    GameDifficulty difficulty = GameDifficulty::Easy;
    std::vector<SceneData> sceneDatas;
    DESCRIBE(SceneDataHandler, (), mode, difficulty, sceneDatas)
};
