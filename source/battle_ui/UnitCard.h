#pragma once

#include <memory>

#include "records/ClassAndSkill.h"

class Texture;

/// The large pictures of units.
namespace UnitCard {

/// Of a unit that leaves this level; 0 for the card by which the class is known. None if there is no such picture.
std::shared_ptr<Texture> Load(PlayerClassType classType, int level);

}  // namespace UnitCard
