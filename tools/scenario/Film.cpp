#include "Film.h"

#include <algorithm>
#include <cmath>

#include "GameQuery.h"

namespace {
constexpr int MAX_IMAGE_WIDTH = 1800, PICTURE_GAP = 2;  // in pixels
constexpr int BYTES_PER_PIXEL = 3;                      // red, green and blue
}  // namespace

/// Creates an empty image with room for all pictures, arranged in rows.
Film::Film(int pictureCount, float framesBetweenPictures, int pictureWidth, int pictureHeight)
    : pictureCount_(std::max(1, pictureCount)),
      pictureWidth_(pictureWidth),
      pictureHeight_(pictureHeight),
      columnCount_(std::clamp(MAX_IMAGE_WIDTH / (pictureWidth + PICTURE_GAP), 1, pictureCount_)),
      framesBetweenPictures_(framesBetweenPictures) {
    const int rowCount = (pictureCount_ + columnCount_ - 1) / columnCount_;
    image_ = {columnCount_ * (pictureWidth + PICTURE_GAP) - PICTURE_GAP,
              rowCount * (pictureHeight + PICTURE_GAP) - PICTURE_GAP,
              {}};
    image_.pixels.resize(std::size_t(BYTES_PER_PIXEL) * image_.width * image_.height);
}

/// Takes the next picture when it is due, and copies it to its place in the image. Must be called after each frame.
void Film::TakeDuePicture() {
    const float dueFrame = static_cast<float>(takenCount_) * framesBetweenPictures_;
    if (static_cast<float>(frameCount_++) < dueFrame) return;
    if (const Object* object = followedObject.empty() ? nullptr : GameQuery::FindObject(followedObject))
        center = GameQuery::ScreenCenter(*object);

    // The upper left corner of the picture in the screenshot and in the image. Both count their rows from the top, but
    // `center` is measured from the lower edge of the screen.
    const Screenshot screen = Screen::TakeScreenshot();
    const vec2 centerPixel = center * Screen::PixelDensity();
    const int sourceLeft = static_cast<int>(std::lround(centerPixel.x)) - pictureWidth_ / 2;
    const int sourceTop = screen.height - static_cast<int>(std::lround(centerPixel.y)) - pictureHeight_ / 2;
    const int targetLeft = takenCount_ % columnCount_ * (pictureWidth_ + PICTURE_GAP),
              targetTop = takenCount_ / columnCount_ * (pictureHeight_ + PICTURE_GAP);

    // Copy the part of the picture that lies on the screen. The rest stays black.
    const int firstColumn = std::max(0, -sourceLeft), endColumn = std::min(pictureWidth_, screen.width - sourceLeft);
    for (int row = std::max(0, -sourceTop);
         row < std::min(pictureHeight_, screen.height - sourceTop) && firstColumn < endColumn; ++row) {
        const auto sourceRow =
            screen.pixels.begin() + std::ptrdiff_t(BYTES_PER_PIXEL) * ((sourceTop + row) * screen.width + sourceLeft);
        const auto target = image_.pixels.begin() + std::ptrdiff_t(BYTES_PER_PIXEL) *
                                                        ((targetTop + row) * image_.width + targetLeft + firstColumn);
        std::copy(sourceRow + BYTES_PER_PIXEL * firstColumn, sourceRow + BYTES_PER_PIXEL * endColumn, target);
    }
    ++takenCount_;
}
