#include "engine/draw/Detail.h"

#include "engine/draw/Screen.h"

namespace {
// Where memory is short, all figures lose a little.
constexpr float OF_FIGURES_ON_SMALL_DEVICES = 0.77f;
}  // namespace

float Detail::Of(std::string_view path) {
    return path.starts_with("Collections/") && !Screen::HasRoomForFineArt() ? OF_FIGURES_ON_SMALL_DEVICES : 1;
}
