#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

class Object;
struct CastSpellInfo;

/// The two sides of a battle, and other helper functions for spells.
namespace Sides {

std::uint32_t PlayerLayer();
std::uint32_t EnemyLayer();
/// Returns all characters on these layers within a range on the ground.
std::vector<Object*> GetTargets(std::uint32_t layers, vec3 centre, float radius);
/// Whether a character has been defeated or dismissed. It then waits at a hidden position until it is used again.
bool HasLeftBattle(const Object* character);
/// Returns the target's position. If the target has left since the cast began, returns its position at that time.
vec3 TargetPosition(const CastSpellInfo& info);
/// Mirrors the picture of a spell that is cast to the right. All pictures are drawn for casts to the left.
void FaceCastDirection(Object* spellObject, const CastSpellInfo& info);
/// Shows the picture of a spell where its target is drawn, which may be beside the target's position (see
/// FigureSpacing).
void ApplyDrawnOffset(Object* spellObject, const CastSpellInfo& info);

}  // namespace Sides
