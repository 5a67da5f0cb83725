#pragma once

#include <string>
#include <vector>

class Object;

/// Returns the names of all sprite collections that a character's template uses, including those of the abilities that
/// it has or can learn. They are loaded before the battle begins. Otherwise the game would pause at each first cast.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character);
