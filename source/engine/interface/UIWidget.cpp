#include "engine/interface/UIWidget.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Brush.h"
#include "engine/scene/Object.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(UIWidget);

namespace {
constexpr float PIXEL_SIZE_TOLERANCE = 0.02f;
}

vec2 PointInBox(UISide side) {
    static constexpr vec2 POINTS[] = {{0, 0},    {0, 0.5f}, {0, 1},    {0.5f, 1},   {1, 1},
                                      {1, 0.5f}, {1, 0},    {0.5f, 0}, {0.5f, 0.5f}};
    return POINTS[static_cast<int>(side)];
}

Rect UIWidget::Bounds() const {
    const vec2 origin = PointInBox(pivot);
    return {-origin.x, -origin.y, 1, 1};
}

void UIWidget::MovePivot(UISide newPivot) {
    const Rect oldBounds = Bounds();
    pivot = newPivot;
    const Rect newBounds = Bounds();
    const vec3 offset = object->LocalScale() * vec3(oldBounds.x - newBounds.x, oldBounds.y - newBounds.y, 0);
    object->LocalPosition(object->LocalPosition() + object->LocalRotation() * offset);
}

ScreenBox UIWidget::BoxOnScreen(const View& view) const {
    const mat4& toWorld = object->ToWorld();
    const Rect bounds = Bounds();
    const vec2 right = view.ProjectDirection(vec3(toWorld[0])), up = view.ProjectDirection(vec3(toWorld[1]));
    return {view.ProjectPoint(vec3(toWorld[3])) + right * bounds.x + up * bounds.y, right * bounds.width,
            up * bounds.height};
}

/// Moves the corners of a box to whole pixels of the window, so that the sprite in the box is sharp. Does nothing if
/// the sprite is rotated or stretched, because it cannot become sharp then.
///
/// `spriteSize` is the size of the sprite in pixels. With (0, 0), the corners are moved even if the sprite is
/// stretched.
void UIWidget::SnapToPixels(const Canvas& canvas, ScreenBox& box, vec2 spriteSize) {
    const bool isRotated = !box.IsUpright();
    if (isRotated) return;

    // If the window is too small for the game's picture, the whole picture is shrunk when it is drawn. `box` has its
    // size before that.
    const float shrinkFactor = Screen::PixelDensity();  // 0.5 if the picture is shrunk to half its size, normally 1
    const vec2 sizeInWindow = glm::abs(vec2(box.right.x, box.up.y)) * shrinkFactor;
    const vec2 difference = glm::abs(sizeInWindow - spriteSize);
    const bool isStretched = difference.x > PIXEL_SIZE_TOLERANCE || difference.y > PIXEL_SIZE_TOLERANCE;
    const bool mayBeStretched = spriteSize == vec2(0);
    if (isStretched && !mayBeStretched) return;

    const vec2 corner = canvas.SnapToPixel(box.corner),
               oppositeCorner = canvas.SnapToPixel(box.corner + box.right + box.up);
    box = {corner, {oppositeCorner.x - corner.x, 0}, {0, oppositeCorner.y - corner.y}};
}

/// Returns whether the widget has not moved since the last frame. Only then may it be moved to whole pixels, because a
/// moving widget would tremble. A widget that was not drawn in the last frame cannot tremble, and counts as resting.
bool UIWidget::CheckAtRest() {
    const std::uint32_t transformVersion = object->TransformVersion();
    const std::uint64_t frame = Time::Frame();
    const bool wasDrawnInLastFrame = lastDrawnFrame_ + 1 == frame;
    const bool hasMoved = wasDrawnInLastFrame && transformVersion != lastDrawnTransformVersion_;
    lastDrawnTransformVersion_ = transformVersion;
    lastDrawnFrame_ = frame;
    return !hasMoved;
}
