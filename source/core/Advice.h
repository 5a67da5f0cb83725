#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Returns false if the text of the tip names a unit for whose class `isAvailable` returns false.
bool NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable);

}  // namespace Advice
