#pragma once
#include "Picture.h"

namespace bake {

/// Splits a picture into boxes that contain all visible pixels but less empty space. The picture of a figure with a
/// spear, for example, is mostly empty. Splits only where that saves space on a page. The sides of the boxes are
/// multiples of `cellSize`, and so must be those of the picture.
std::vector<Box> SplitIntoParts(const Picture& picture, int cellSize);

}  // namespace bake
