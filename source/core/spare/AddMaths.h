#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// Scales a whole length to the present screen, but rounds it down to whole screens. `UniValue<int>(2500, 1000, true)`
/// returns the width of two screens, and `UniValue<int>(900, 1000, true)` returns 0.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
