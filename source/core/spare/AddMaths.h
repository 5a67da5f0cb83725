#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// Adapts a length that was chosen for another screen to the size of the present screen. First rounds the length down
/// to a multiple of `originalScreenSize`: if this is 1000, 2500 counts as 2000, and 900 as 0.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
