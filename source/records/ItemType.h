#pragma once

#include "engine/data/Describe.h"

/// The items that the Summoner can pick up. Most code uses the name `ItemController::ItemType`.
ENUM(ItemType, Empty, Potion, Ether, Super_Ether, StarExp, CardUnlock)

/// The direction in which a dropped item jumps. Stages choose it for each enemy by an EnemyItemDropDir, which can also
/// mean "away from the attacker". Most code uses the name `ItemDropController::Direction`.
ENUM(ItemDropDirection, None, Left, Right, Up)
