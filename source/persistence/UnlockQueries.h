#pragma once

#include <string>

struct UnitCollection;

/// Queries about the player's progress.
namespace ZemHelper {

/// Whether the player can use units of this class. `isEntryAvailable` is a further condition of the caller.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isEntryAvailable);
/// Whether the level has been won at any difficulty of the story.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
