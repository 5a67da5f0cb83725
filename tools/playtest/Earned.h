#pragma once

#include <optional>
#include <string>

#include "records/ClassAndSkill.h"
#include "records/SceneInfoData.h"

/// Returns the text of a saved game with what a player has at the first visit to a level: all levels before it are won
/// with this number of stars each, and the stars are spent on upgrades. If a class is given, it has been hired, too.
std::string MakeSavedGame(const std::string& level, SceneInfoData::Mode mode, SceneInfoData::Difficulty difficulty,
                          int starsPerLevel, std::optional<PlayerClassType> hiredClass);
