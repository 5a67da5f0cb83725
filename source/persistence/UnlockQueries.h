#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use the unit that `unitCollection` describes. The unit must be unlocked. Some units must also
/// be hired. `isEntryAvailable` is always true in the game; if it is false, the function returns false.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
