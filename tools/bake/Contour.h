#pragma once
#include <string>

#include "Picture.h"

namespace bake {

/// Draws a second line round a figure's own, so that one sees in a crowd whose side each is on. Light that shines
/// through gets none. `width` in the picture's pixels; the picture needs as much room around the figure.
void Surround(Picture& figure, const std::string& colour, int width);

}  // namespace bake
