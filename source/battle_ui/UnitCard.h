#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// The large pictures of units.
namespace UnitCard {

/// Returns the picture for a unit that advances from this level to the next, or the general picture of the class for
/// level 0. Returns null if there is no such picture.
std::shared_ptr<Texture> LoadTexture(PlayerClassType classType, int level);

}  // namespace UnitCard
