#pragma once

#include <string>
#include <vector>

class Object;

/// Returns the names of all sprite collections that a character needs in a battle, including those of the abilities
/// that it can learn. These collections are loaded before the battle. Otherwise the game would pause at each first
/// cast.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character);
