#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// In whole numbers, `UniValue<int>(2048, 1024, true)`: the screen's size so many times as the value holds the original
/// one, and nothing for what is smaller. Without `<int>` whole numbers scale like all others.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isWidth) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isWidth);
}

}  // namespace AddMaths
