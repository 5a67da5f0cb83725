#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The mode in which a stage is played. Also called `SceneInfoData::Mode`.
ENUM(GameMode, Story, Challenge)

/// The difficulty at which a stage is played. `SceneInfoData::Difficulty` is an alias of this type.
ENUM(GameDifficulty, Easy, Medium, Hard)

/// Returns the name that players see. Medium is shown as "Normal".
std::string DisplayName(GameDifficulty difficulty);
