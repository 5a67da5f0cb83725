#pragma once
#include <string>

#include "Picture.h"

namespace bake {

/// Draws a contour around a figure. In a crowd, the colour shows whose side the figure is on. Transparent effects get
/// no contour. `colour` has the form "#rrggbb". `width` is the width of the contour in pixels. The picture needs that
/// much free space around the figure.
void AddContour(Picture& figure, const std::string& colour, int width);

}  // namespace bake
