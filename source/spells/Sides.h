#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

class Object;

/// The two sides of a battle, as abilities see them.
namespace Sides {

std::uint32_t Player();
std::uint32_t Enemy();
/// Everybody of those layers in a range on the ground.
std::vector<Object*> Within(std::uint32_t layers, vec3 centre, float radius);

}  // namespace Sides
