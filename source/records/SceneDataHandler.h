#pragma once

#include <string>
#include <vector>

#include "records/GameMode.h"

/// What the menus must know about a level before the level itself is loaded: its texts, and whether it is endless.
struct SceneData {
    std::string name;  // for example "Level 1"; the player sees `nameForDisplay`
    std::string nameForDisplay;
    std::string description;
    bool isEndless = false;
    DESCRIBE(SceneData, (), name, nameForDisplay, description, isEndless)
};

/// The list of all levels of one game mode and one difficulty. Each list has a file of its own, such as
/// "Levels/Story/Easy/SceneData".
struct SceneDataHandler {
    GameMode mode = GameMode::Story;
    GameDifficulty difficulty = GameDifficulty::Easy;
    std::vector<SceneData> sceneDatas;
    DESCRIBE(SceneDataHandler, (), mode, difficulty, sceneDatas)
};
