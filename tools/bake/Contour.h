#pragma once
#include <string>

#include "Picture.h"

namespace bake {

/// Draws a coloured contour around a figure, which shows in a crowd whose side it is on. Transparent effects get no
/// contour. `width` is in pixels. The picture needs that much free space around the figure.
void AddContour(Picture& figure, const std::string& colour, int width);

}  // namespace bake
