#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Returns false if the tip names a unit that is not available. `isAvailable` is called with the unit's class.
bool NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable);

}  // namespace Advice
