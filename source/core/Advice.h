#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Decides which tips are useful for the player.
namespace Advice {

/// Whether all units that the tip names are available. `canCome` tells this for each class.
bool Suits(std::string_view tip, const std::function<bool(PlayerClassType)>& canCome);

}  // namespace Advice
