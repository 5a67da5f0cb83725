#pragma once

#include <optional>

#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "records/Skill.h"
#include "records/UpgradeItem.h"

/// What the summoner's skills have in common.
namespace SummonerSkills {

/// Where on the ground the player points; none beside it, and over the interface.
std::optional<vec3> AimPoint(LayerMask ground);
/// The highest level of a skill's line that was bought and counts in this battle; 0 for none.
int BoughtLevel(UpgradeItem firstOfLine);
/// What a skill does at once: as the template says, and so much more for each of those levels.
int Effect(Skill::Type type, UpgradeItem firstOfLine, int forEachLevel);

}  // namespace SummonerSkills
