#pragma once

#include <concepts>
#include <type_traits>

#include "core/AddMaths.h"

namespace AddMaths {

/// The overload for whole numbers: `UniValue<int>(2048, 1024, true)`. It also divides as whole numbers, so it returns a
/// whole multiple of the screen's size, or 0 if `value` is the smaller number. Without `<int>` the overload for floats
/// is called.
template <std::integral Whole>
float UniValue(std::type_identity_t<Whole> value, std::type_identity_t<Whole> originalScreenSize, bool isHorizontal) {
    return static_cast<float>(value / originalScreenSize) * UniValue(1.0f, 1.0f, isHorizontal);
}

}  // namespace AddMaths
