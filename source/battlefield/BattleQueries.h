#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "core/ZemHelper.h"

class BaseSpellEffect;
class EnemyController;
class PlayerController;

/// Small functions for battles. They find characters near a position, remove spell effects, and show the player what to
/// tap.
namespace ZemHelper {

// ---- nearby characters. Ranges are ellipses on the ground.
std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 centre);
/// Returns the characters on the player's side that are at most `radius` units away from `centre`: first the summoner,
/// then the units that the player has summoned, then those that belong to the stage (NPCs). Leaves out towers.
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 centre);
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 centre);
/// Returns the summoned unit that is furthest away from `casterPos`, the position of a character that casts a spell.
/// Returns null if the player has no living units.
PlayerController* GetFurthestPlayerController(vec3 casterPos);

// ---- spell effects: children of the object that they affect. Their names tell whether they do harm.
const std::array<std::string_view, 6>& GetNegativeBuffNames();
bool IsDebuffSpellEffect(std::string_view spellEffectName);
bool IsPlayerDebuffed(const PlayerController* playerController);
/// Called before a target gets a new spell effect. Ends the older effects on the target that cannot be combined with
/// `newEffect`.
void RemoveDuplicateSkill(const BaseSpellEffect* newEffect, Object* target);
/// Lets all spell effects on an object fade out.
void ClearSpellEffect(Object* target);
/// Removes all spell effects from a character immediately, without fading them out. Called when the character enters or
/// leaves the battle. Its object can be reused for another character, which must not have these effects.
void RemoveSpellEffects(Object* target);

// ---- hints that show what to tap. The caller destroys them.
/// Shows a finger that taps on an enemy, and returns the finger's object. Returns null if the enemy belongs to a group
/// that gets no hints.
Object* ShowFingerTap(EnemyController* enemy);
/// Shows a finger that taps on any object, and returns this finger.
Object* ShowFingerTap(Object* parent);
/// Shows how often the player must tap an enemy: a row above the enemy, with one small mark for each tap. Returns the
/// row's object, or null if the enemy belongs to a group that gets no hints.
Object* ShowNudgeBar(EnemyController* enemy);
/// Returns the template of the finger that ShowFingerTap copies.
const Object* TapHereTemplate();
/// Returns the template for the row of small marks that shows how often the player must tap an enemy.
const Object* NudgeBarTemplate();

// ---- the ground
/// Whether the position is on the battle's ground.
bool IsInMap(vec3 position);

}  // namespace ZemHelper
