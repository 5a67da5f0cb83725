#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

class Object;
struct CastSpellInfo;

/// The two sides of a battle, and other helper functions for spells.
namespace Sides {

/// Returns the bit that stands for the layer "Player". This layer contains all characters on the player's side.
std::uint32_t PlayerLayer();
/// Returns the bit that stands for the layer "Enemy". This layer contains all enemies.
std::uint32_t EnemyLayer();
/// Returns the characters of these layers that are within the radius.
std::vector<Object*> GetTargets(std::uint32_t layers, vec3 centre, float radius);
/// Whether the character has left the battle. Ghosts, which are fallen units that still follow the Summoner, are still
/// in the battle.
bool HasLeftBattle(const Object* character);
/// Returns the position of the cast's target. If the target has left the battle, returns where it was when the cast
/// began.
vec3 TargetPosition(const CastSpellInfo& info);
/// Mirrors the images of the spell if it is cast to the right, because they are drawn for casts to the left.
void FaceCastDirection(Object* spellObject, const CastSpellInfo& info);
/// Moves the images of the spell by `info.drawnOffset`. In a crowd, characters are drawn a little beside their real
/// positions, and the spell must appear at the visible figure.
void MoveImagesToFigure(Object* spellObject, const CastSpellInfo& info);

}  // namespace Sides
