#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// The large cards of units.
namespace UnitCard {

/// Returns the picture on the card with which the player raises a unit from `level` to the next level. With level 0,
/// returns the picture on the card of the class itself. Returns null if there is no such texture.
std::shared_ptr<Texture> LoadTexture(PlayerClassType classType, int level);

}  // namespace UnitCard
