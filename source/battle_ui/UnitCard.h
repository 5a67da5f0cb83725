#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// The large cards of units.
namespace UnitCard {

/// Returns the texture of the card for a unit that advances from this level to the next. Level 0 means the general card
/// of the class. Returns null if there is no such texture.
std::shared_ptr<Texture> LoadTexture(PlayerClassType classType, int level);

}  // namespace UnitCard
