#pragma once

#include "engine/data/Describe.h"

/// The items that the Summoner can pick up. Also called `ItemController::ItemType`.
ENUM(ItemType, Empty, Potion, Ether, Super_Ether, StarExp, CardUnlock)

/// The direction in which a dropped item jumps. None means the same as Right. Also called
/// `ItemDropController::Direction`.
ENUM(ItemDropDirection, None, Left, Right, Up)
