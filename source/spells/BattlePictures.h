#pragma once

#include <string>
#include <vector>

class Object;

/// The collections of everything that a template shows, and of what the abilities show that it has or learns. A battle
/// has them in memory before it begins, or it would halt at each first cast.
std::vector<std::string> BattlePictures(const Object& model);
