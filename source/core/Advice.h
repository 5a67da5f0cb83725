#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Whether all units that the tip mentions are available. `isAvailable` returns whether units of a class are.
bool NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable);

}  // namespace Advice
