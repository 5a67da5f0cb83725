#pragma once

#include <string>
#include <vector>

class Object;

/// Returns the names of all sprite collections that a character needs in a battle, including those of the abilities
/// that it can learn. They are loaded before the battle, so that the game does not pause when an ability is used for
/// the first time.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character);
