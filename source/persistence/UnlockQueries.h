#pragma once

#include <string>

struct UnitCollection;

/// Small questions about what the player has reached.
namespace ZemHelper {

/// Can the player have units of this class? `isUnlocked` is what the caller knows already.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isUnlocked);
/// Won at any difficulty of the story.
bool IsLevelComplete(const std::string& levelName);

}  // namespace ZemHelper
