#pragma once

#include <optional>
#include <string>

#include "records/ClassAndSkill.h"
#include "records/SceneInfoData.h"

/// What somebody has who comes to a level for the first time: the levels before it are won with so many stars each, and
/// the stars have gone into upgrades. Somebody may be hired too. Answers the text of the saved game.
std::string Earned(const std::string& level, SceneInfoData::Mode mode, SceneInfoData::Difficulty difficulty, int stars,
                   std::optional<PlayerClassType> hired);
