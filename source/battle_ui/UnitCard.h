#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// Loads the pictures of the large unit cards.
namespace UnitCard {

/// Returns the picture of a unit's card, or null if there is none. `level` counts from 0: pass 0 for the card of a unit
/// at level 1, and 1 for level 2.
std::shared_ptr<Texture> LoadTexture(PlayerClassType classType, int level);

}  // namespace UnitCard
