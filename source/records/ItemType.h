#pragma once

#include "engine/data/Describe.h"

/// What can lie on the ground for the Summoner to pick up; `ItemController::ItemType` to most.
ENUM(ItemType, Empty, Potion, Ether, Super_Ether, StarExp, CardUnlock)

/// Which way it jumps when it is dropped; `ItemDropController::Direction` to most.
ENUM(ItemDropDirection, None, Left, Right, Up)
