#pragma once

#include <string>
#include <vector>

#include "records/GameMode.h"

/// What the menus must know about a level before the level itself is loaded: its texts, and whether it is endless.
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
