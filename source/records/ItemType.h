#pragma once

#include "engine/data/Describe.h"

/// The items that the Summoner can pick up. Also called `ItemController::ItemType`.
ENUM(ItemType, Empty, Potion, Ether, Super_Ether, StarExp, CardUnlock)

/// The direction in which an item jumps when it appears. None means Right. Also called `ItemDropController::Direction`.
/// Items that enemies drop have a similar type, EnemyItemDropDir, in which None means up.
ENUM(ItemDropDirection, None, Left, Right, Up)
