#pragma once

#include "engine/data/Describe.h"

/// The items that the player can pick up in a battle. `ItemController::ItemType` is another name for this type.
ENUM(ItemType, Empty, Potion, Ether, Super_Ether, StarExp, CardUnlock)

/// The direction in which an item jumps when it appears. None means Right. `ItemDropController::Direction` is another
/// name for this type. Items that enemies drop use the type `EnemyItemDropDir` instead.
ENUM(ItemDropDirection, None, Left, Right, Up)
