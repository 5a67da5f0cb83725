#include "Film.h"

#include <algorithm>
#include <cmath>

#include "Seeing.h"

namespace {
constexpr int WIDEST_STRIP = 1800, GAP = 2;
}

Film::Film(int pictures, float framesApart, int width, int height)
    : pictures_(std::max(1, pictures)),
      width_(width),
      height_(height),
      columns_(std::clamp(WIDEST_STRIP / (width + GAP), 1, pictures_)),
      framesApart_(framesApart) {
    const int rows = (pictures_ + columns_ - 1) / columns_;
    strip_ = {columns_ * (width + GAP) - GAP, rows * (height + GAP) - GAP, {}};
    strip_.pixels.resize(std::size_t(3) * strip_.width * strip_.height);
}

void Film::Roll() {
    if (static_cast<float>(frames_++) < static_cast<float>(taken_) * framesApart_) return;
    if (const Object* object = who.empty() ? nullptr : Seeing::Object(who)) middle = Seeing::Middle(*object);
    const Screenshot screen = Screen::TakeScreenshot();
    const vec2 place = middle * Screen::PixelDensity();
    const int left = static_cast<int>(std::lround(place.x)) - width_ / 2;
    const int top = screen.height - static_cast<int>(std::lround(place.y)) - height_ / 2;
    const int x = taken_ % columns_ * (width_ + GAP), y = taken_ / columns_ * (height_ + GAP);
    const int from = std::max(0, -left), to = std::min(width_, screen.width - left);
    for (int row = std::max(0, -top); row < std::min(height_, screen.height - top) && from < to; ++row) {
        const auto seen = screen.pixels.begin() + std::ptrdiff_t(3) * ((top + row) * screen.width + left);
        std::copy(seen + 3 * from, seen + 3 * to,
                  strip_.pixels.begin() + std::ptrdiff_t(3) * ((y + row) * strip_.width + x + from));
    }
    ++taken_;
}
