#pragma once
#include "Picture.h"

namespace bake {

/// Whoever holds a spear is mostly air. These boxes hold all that can be seen of a picture, and less of the air: it is
/// cut where that makes room on a page. Their sides are multiples of `grain`, as its own must be.
std::vector<Box> PartsOf(const Picture& picture, int grain);

}  // namespace bake
