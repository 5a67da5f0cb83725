#pragma once

#include <optional>

#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "records/Skill.h"
#include "records/UpgradeItem.h"

/// Helper functions for the summoner's skills.
namespace SummonerSkills {

/// Returns the position on the ground to which the player points. Returns an empty value if the pointer is over the
/// interface or beside the ground. `ground` are the layers of the ground.
std::optional<vec3> AimPoint(LayerMask ground);
/// Returns the upgrade level of a skill, from 0 to 5: the highest one that the player has bought and the stage allows.
/// `firstUpgrade` is the upgrade to level 1, for example SKILLB_1.
int ActiveUpgradeLevel(UpgradeItem firstUpgrade);
/// Returns how strong a skill is, for example its damage: the skill's `effect` plus `bonusPerLevel` for each upgrade
/// level. `firstUpgrade` is the upgrade to level 1.
int EffectWithUpgrades(Skill::Type type, UpgradeItem firstUpgrade, int bonusPerLevel);

}  // namespace SummonerSkills
