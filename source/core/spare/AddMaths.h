#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// Converts a length from another screen size to this screen. It only counts whole screens: if the other screen is 1000
/// long, 2500 becomes the length of two screens, and 900 becomes 0.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
