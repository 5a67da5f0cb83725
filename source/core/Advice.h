#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Whether all units that the text of the tip names are available to the player. `isAvailable` tells this for a class.
bool NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable);

}  // namespace Advice
