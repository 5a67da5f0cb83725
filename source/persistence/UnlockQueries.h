#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use the unit that `unitCollection` describes: the book of units has revealed the unit, and he
/// has hired it if this is necessary. Always false if `isEntryAvailable` is false.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won in the story, at any difficulty.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
