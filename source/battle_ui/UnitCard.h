#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// Loads the pictures of the large unit cards.
namespace UnitCard {

/// Returns the picture of a unit card. With level 0, this is the card of the class itself. Otherwise it is the card
/// with which the player raises a unit from `level` to the next level. Returns null if there is no such texture.
std::shared_ptr<Texture> LoadTexture(PlayerClassType classType, int level);

}  // namespace UnitCard
