#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// Scales a whole length to the present screen, like the `UniValue` for floats. But `value` is divided by
/// `originalScreenSize` without a remainder: 2500 on a screen of 1000 becomes twice the size of the present screen, and
/// 900 becomes 0. Has to be called with the type: `UniValue<int>(2500, 1000, true)`.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
