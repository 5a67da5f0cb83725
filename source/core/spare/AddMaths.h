#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// The version of `UniValue` for whole numbers. It only counts full screens: for a length of 2500 on a screen that is
/// 1000 long, it returns the length of two screens; for a length of 900, it returns 0.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
