#pragma once

#include "engine/data/Describe.h"

/// The classes of the characters on the player's side: the Summoner, her units, and allies such as villagers. Also
/// called `PlayerController::ClassType`.
ENUM(PlayerClassType, Summoner, Knight, Archer, Magician, Rogue, Berserker, Hunter, Wizard, Assassin, Cleric, Paladin,
     Sentinel, Dancer, Villager_0, Helix_Guard, Helix_Guard2, Knight2, Archer2, Magician2, Rogue2, Assassin2,
     Berserker2, Cleric2, Hunter2)
