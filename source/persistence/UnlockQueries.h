#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use the unit that `unitCollection` describes: he has unlocked its first level, and has hired
/// it if this is necessary. `isEntryAvailable` is a further condition of the caller.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
