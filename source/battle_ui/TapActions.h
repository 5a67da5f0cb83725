#pragma once

#include "engine/data/Space.h"

class PlayerController;
class SummonSlot;

/// What a touch can do in a battle: select a character, summon a unit, level up the summoner, cast her skill, or send a
/// unit to another slot. Each action returns whether it was done.
namespace TapActions {

/// Selects a tapped unit, which then takes orders.
bool TapSelectPlayer(PlayerController* unit);

// ---- summoning
/// Returns the slot under the finger, free or taken, or null.
SummonSlot* GetSummonSlot(vec2 tapPos);
bool CanSummonUnit(vec2 tapPos, vec3 hitPoint);
bool SummonUnit(vec3 hitPoint);

// ---- the summoner, and units that change their slot
bool InRangeToLevelUpSummoner(vec3 hitPoint);
bool TapLevelUpSummoner(vec3 hitPoint);
bool UseSummonerSkill(vec3 hitPoint);
/// Whether the selected skill can be cast at this point.
bool CanReachWithSkill(vec3 hitPoint);
/// Returns the slot to which the selected unit would go, or null.
inline SummonSlot* TapReposSlot(vec2 fingerPos) { return GetSummonSlot(fingerPos); }
bool TapReposPlayer(vec2 fingerPos);

/// Tells the player that the target was too far away, and shows the summoner's reach for a moment.
void ShowTooFar(float radius);

// ---- for later
inline bool CanTapReposAtSlot(vec2 fingerPos) { return TapReposSlot(fingerPos) != nullptr; }
/// Whether taps on characters are ignored at present.
bool SkipTap();

}  // namespace TapActions
