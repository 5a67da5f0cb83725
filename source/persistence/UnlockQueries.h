#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use the unit that `unitCollection` describes. The unit must be unlocked, and hired if it has
/// a price. Returns false if `isEntryAvailable` is false.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
