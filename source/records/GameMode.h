#pragma once

#include "engine/data/Describe.h"

/// How a stage is played; `SceneInfoData::Mode` to most.
ENUM(GameMode, Story, Challenge)

/// How hard it is; `SceneInfoData::Difficulty` to most.
ENUM(GameDifficulty, Easy, Medium, Hard)
