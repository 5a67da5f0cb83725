#pragma once

#include <string>

#include "engine/data/Describe.h"

/// How a stage is played; `SceneInfoData::Mode` to most.
ENUM(GameMode, Story, Challenge)

/// How hard it is; `SceneInfoData::Difficulty` to most.
ENUM(GameDifficulty, Easy, Medium, Hard)

/// Players read "Normal" where the records say Medium.
std::string ShownName(GameDifficulty difficulty);
