#pragma once

#include <functional>
#include <string_view>

enum class PlayerClassType;

/// Tips help only whoever has what they speak of.
namespace Advice {

/// Whether everybody whom it names can come.
bool Suits(std::string_view tip, const std::function<bool(PlayerClassType)>& canCome);

}  // namespace Advice
