#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "core/ZemHelper.h"

class BaseSpellEffect;
class EnemyController;
class PlayerController;

/// Small queries about a battle.
namespace ZemHelper {

// ---- nearby characters. Ranges are ellipses on the ground.
std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 centre);
/// Returns the characters on the player's side that are in range: first the Summoner, then the followers, then the
/// other units.
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 centre);
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 centre);
/// Returns the follower that is furthest away, or null if there are no followers.
PlayerController* GetFurthestPlayerController(vec3 casterPos);

// ---- spell effects: children of the object that they affect. Their names tell whether they do harm.
const std::array<std::string_view, 6>& GetNegativeBuffNames();
bool IsDebuffSpellEffect(std::string_view spellEffectName);
bool IsPlayerDebuffed(const PlayerController* playerController);
/// Removes those effects from the target that cannot exist beside the new one.
void RemoveDuplicateSkill(const BaseSpellEffect* newEffect, Object* target);
/// Lets all effects on an object fade out.
void ClearSpellEffect(Object* target);
/// Removes all effects from a character at once. Called when it leaves the battle, so that its next life starts without
/// them.
void RemoveSpellEffects(Object* target);

// ---- hints that show what to tap. The caller destroys them.
/// Shows a finger over an enemy. Returns null for the few enemies that need no hint.
Object* ShowFingerTap(EnemyController* enemy);
Object* ShowFingerTap(Object* parent);
/// Shows pips over an enemy, one for each tap that is still needed. Returns null like ShowFingerTap.
Object* ShowNudgeBar(EnemyController* enemy);
/// Returns the template of the finger that ShowFingerTap copies.
const Object* TapHereTemplate();
/// Returns the template of the pips that ShowNudgeBar copies. They count the taps.
const Object* NudgeBarTemplate();

// ---- the ground
/// Whether the position is on the battle's ground.
bool IsInMap(vec3 position);

}  // namespace ZemHelper
