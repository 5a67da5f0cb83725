#pragma once

#include "engine/data/Space.h"

class PlayerController;
class SummonSlot;

/// What a touch can do in the battle: select somebody for the info bar, summon, level the summoner up, cast its skill,
/// send a unit to another slot. Each answers whether it was done; if not, nothing has changed.
namespace TapActions {

/// Selects a tapped one, and takes orders for it from now on.
bool TapSelectPlayer(PlayerController* selected);

// ---- summoning
/// The slot under a finger, taken or not.
SummonSlot* GetSummonSlot(vec2 tapPos);
bool CanSummonUnit(vec2 tapPos, vec3 hitPoint);
bool SummonUnit(vec3 hitPoint);

// ---- the summoner, and units that change their slot
bool InRangeToLevelUpSummoner(vec3 hitPoint);
bool TapLevelUpSummoner(vec3 hitPoint);
bool UseSummonerSkill(vec3 hitPoint);
/// The skill that waits for its target can be cast there.
bool CanReachWithSkill(vec3 hitPoint);
/// Where the chosen unit would go.
inline SummonSlot* TapReposSlot(vec2 fingerPos) { return GetSummonSlot(fingerPos); }
bool TapReposPlayer(vec2 fingerPos);

/// Something was dropped too far away: says so, and shows for a while how far she reaches.
void ShowReach(float radius);

// ---- for later
inline bool CanTapReposAtSlot(vec2 fingerPos) { return TapReposSlot(fingerPos) != nullptr; }
/// Nobody can be tapped now.
bool SkipTap();

}  // namespace TapActions
