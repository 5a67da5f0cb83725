#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "core/ZemHelper.h"

class BaseSpellEffect;
class EnemyController;
class PlayerController;

/// Small questions about a battle.
namespace ZemHelper {

// ---- who is near. Ranges lie on the ground and look like circles seen at a slant.
std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 initPoint);
/// The Summoner first, then the followers, then the others who fight on our side.
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 initPoint);
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 initPoint);
/// None if there are no followers.
PlayerController* GetFurthestPlayerController(vec3 casterPos);

// ---- effects. An effect hangs on whom it affects; its name tells whether it does harm.
const std::array<std::string_view, 6>& GetNegativeBuffNames();
bool IsDebuffSpellEffect(std::string_view spellEffectName);
bool IsPlayerDebuffed(const PlayerController* playerController);
/// Takes away what may not stay beside a new effect.
void RemoveDuplicateSkill(const BaseSpellEffect* spellEffect, Object* target);
/// Lets all effects on an object fade.
void ClearSpellEffect(Object* target);
/// Takes them away at once, from somebody who has left the battle: his next life must not begin with them.
void RemoveSpellEffects(Object* target);

// ---- hints at what must be tapped; whoever asks for one destroys it
/// None for a few whom nobody needs to be shown.
Object* ShowFingerTap(EnemyController* enemy);
Object* ShowFingerTap(Object* parent);
Object* ShowNudgeBar(EnemyController* enemy);
/// Of which they are copies.
const Object* TapHereTemplate();
const Object* NudgeBarTemplate();

// ---- the ground
/// Is the place on the battle's ground?
bool IsInMap(vec3 pos);

}  // namespace ZemHelper
