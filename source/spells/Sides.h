#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

class Object;
struct CastSpellInfo;

/// The two sides of a battle, as abilities see them.
namespace Sides {

std::uint32_t Player();
std::uint32_t Enemy();
/// Everybody of those layers in a range on the ground.
std::vector<Object*> GetTargets(std::uint32_t layers, vec3 centre, float radius);
/// Beaten or sent home: it waits out of sight until it is called again.
bool HasLeft(const Object* unit);
/// Where the target of a cast is or, if it has left since, where it was.
vec3 PlaceOfTarget(const CastSpellInfo& info);
/// Art points to the left. Turns a picture round if its cast goes to the right.
void TurnPicture(Object* picture, const CastSpellInfo& info);
/// What lies on the ground for somebody is drawn where one sees him.
void DrawAside(Object* picture, const CastSpellInfo& info);

}  // namespace Sides
