#pragma once

#include <string>
#include <vector>

class Object;

/// Returns the names of all picture collections that a template uses, including those of the abilities that it has or
/// can learn. They are loaded before the battle begins, because the game would pause at each first cast otherwise.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character);
