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
/// Returns the characters on the player's side that are at most `radius` away from `centre`: first the Summoner, then
/// the followers, then the units that the stage itself places (NPCs).
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 centre);
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 centre);
/// Returns the follower furthest away from `casterPos`, or null if there are no followers.
PlayerController* GetFurthestPlayerController(vec3 casterPos);

// ---- spell effects: children of the object that they affect. Their names tell whether they do harm.
const std::array<std::string_view, 6>& GetNegativeBuffNames();
bool IsDebuffSpellEffect(std::string_view spellEffectName);
bool IsPlayerDebuffed(const PlayerController* playerController);
/// Removes the spell effects of the target that cannot exist together with `newEffect`.
void RemoveDuplicateSkill(const BaseSpellEffect* newEffect, Object* target);
/// Lets all spell effects on an object fade out.
void ClearSpellEffect(Object* target);
/// Removes all spell effects from a character at once. Called when the character leaves the battle, because its object
/// will be used again.
void RemoveSpellEffects(Object* target);

// ---- hints that show what to tap. The caller destroys them.
/// Shows a finger that taps on an enemy, and returns the finger's object. Returns null if the enemy belongs to the one
/// enemy group that gets no hints.
Object* ShowFingerTap(EnemyController* enemy);
/// Shows a finger that taps on any object, and returns this finger.
Object* ShowFingerTap(Object* parent);
/// Shows a row of pips, which are small marks, over an enemy, and returns the row's object. Each pip stands for a tap
/// that the enemy still needs. Returns null if the enemy belongs to the one enemy group that gets no hints.
Object* ShowNudgeBar(EnemyController* enemy);
/// Returns the template of the finger that ShowFingerTap copies.
const Object* TapHereTemplate();
/// Returns the template of the row of pips (small marks) that ShowNudgeBar copies.
const Object* NudgeBarTemplate();

// ---- the ground
/// Whether the position is on the battle's ground.
bool IsInMap(vec3 position);

}  // namespace ZemHelper
