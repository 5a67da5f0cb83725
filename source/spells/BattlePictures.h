#pragma once

#include <string>
#include <vector>

class Object;

/// Returns the names of all sprite collections that a character needs in a battle, including those of the abilities
/// that it can learn. These collections are loaded in advance, so that the game does not pause when an ability is used
/// for the first time.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character);
