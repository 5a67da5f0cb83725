#pragma once

#include "engine/data/Space.h"

class PlayerController;
class SummonSlot;

/// What a touch can do in a battle: select a character, summon a unit, level up the summoner, cast her skill, or send a
/// unit to another place beside her. The functions that do these things return false if they did nothing.
namespace TapActions {

/// Selects a tapped unit, which then waits for orders.
bool TapSelectPlayer(PlayerController* unit);

// ---- summoning
/// Returns the slot beside the summoner that is under the finger, or null. A unit may already stand in it.
SummonSlot* GetSummonSlot(vec2 tapPos);
/// Whether a unit can be summoned under the finger, which is at `tapPos` on the screen and at `hitPoint` on the
/// battlefield. Does not check the mana.
bool CanSummonUnit(vec2 tapPos, vec3 hitPoint);
/// Summons the unit whose card the player holds. The unit gets the free slot nearest to this point. A slot is the place
/// of a unit beside the summoner.
bool SummonUnit(vec3 hitPoint);

// ---- the summoner, and units that change their slot
/// Whether this point is near enough to the summoner to drop the card for her next level here.
bool InRangeToLevelUpSummoner(vec3 hitPoint);
/// Levels up the summoner if the card for her next level was dropped on her.
bool TapLevelUpSummoner(vec3 hitPoint);
bool UseSummonerSkill(vec3 hitPoint);
/// Whether this point is near enough to the summoner for the selected skill.
bool CanReachWithSkill(vec3 hitPoint);
/// Another name for `GetSummonSlot`: returns the slot beside the summoner that is under the finger, or null.
inline SummonSlot* TapReposSlot(vec2 fingerPos) { return GetSummonSlot(fingerPos); }
/// Sends the selected unit to the slot under the finger. A slot is the place of a unit beside the summoner. When she
/// has stopped to fight, does nothing and returns false.
bool TapReposPlayer(vec2 fingerPos);

/// Tells the player that his target is too far away from the summoner. For a moment, a ring around her shows the
/// greatest allowed distance, which is `radius` in world units.
void ShowTooFar(float radius);

// ---- for later
inline bool CanTapReposAtSlot(vec2 fingerPos) { return TapReposSlot(fingerPos) != nullptr; }
/// Whether taps on characters are ignored now. This is so before the battle is visible, after the player has left it,
/// during a level-up, and while a new card is revealed.
bool SkipTap();

}  // namespace TapActions
