#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use units of this class. The result is always false if `isEntryAvailable` is false.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
