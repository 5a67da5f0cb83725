#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// Adapts a length to the size of the present screen. `originalScreenSize` is the size of the screen for which the
/// length was chosen. This version for whole numbers is inexact: it returns 0 for lengths below `originalScreenSize`.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
