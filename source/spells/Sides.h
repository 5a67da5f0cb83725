#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

class Object;
struct CastSpellInfo;

/// The two sides of a battle, and other helper functions for spells.
namespace Sides {

/// The layers of the player characters and of the enemies.
std::uint32_t PlayerLayer();
std::uint32_t EnemyLayer();
/// Returns all characters on these layers within a range on the ground.
std::vector<Object*> GetTargets(std::uint32_t layers, vec3 centre, float radius);
/// Whether a character has been defeated or dismissed. It then waits at a hidden position until it is used again.
bool HasLeftBattle(const Object* character);
/// Returns the target's position. If the target has left since the cast began, returns its position at that time.
vec3 TargetPosition(const CastSpellInfo& info);
/// Mirrors a spell that is cast to the right, because its images are drawn for casts to the left.
void FaceCastDirection(Object* spellObject, const CastSpellInfo& info);
/// Draws a spell beside its position, by the offset in `info`, because its target is drawn there, too (see
/// FigureSpacing).
void ApplyDrawnOffset(Object* spellObject, const CastSpellInfo& info);

}  // namespace Sides
