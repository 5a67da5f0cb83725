#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Whether the player has all units that the tip mentions. `isAvailable` returns whether he has units of a class.
bool NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable);

}  // namespace Advice
