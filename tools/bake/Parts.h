#pragma once
#include "Picture.h"

namespace bake {

/// Splits a picture into boxes that contain all visible pixels but less empty space. The picture of a figure with a
/// spear, for example, is mostly empty. Splits only where that saves space on a page. The sides of the picture must be
/// multiples of `cellSize`, and so are the sides of the boxes.
std::vector<Box> SplitIntoParts(const Picture& picture, int cellSize);

}  // namespace bake
