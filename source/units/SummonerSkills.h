#pragma once

#include <optional>

#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "records/Skill.h"
#include "records/UpgradeItem.h"

/// Helper functions for the summoner's skills.
namespace SummonerSkills {

/// Returns where the player points on the ground, or an empty value if the pointer is beside the ground or over the
/// interface.
std::optional<vec3> AimPoint(LayerMask ground);
/// Returns the highest level of a skill's upgrade line that the player has bought, or 0. Levels above the stage's limit
/// do not count.
int ActiveUpgradeLevel(UpgradeItem firstItemOfLine);
/// Returns a skill's effect: the value from the template plus `bonusPerLevel` for each upgrade level of the skill.
int EffectWithUpgrades(Skill::Type type, UpgradeItem firstItemOfLine, int bonusPerLevel);

}  // namespace SummonerSkills
