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
constexpr float SAME_PIXEL = 0.02f;  // tolerance in pixels
}

vec2 PlaceOf(UISide side) {
    static constexpr vec2 PLACES[] = {{0, 0},    {0, 0.5f}, {0, 1},    {0.5f, 1},   {1, 1},
                                      {1, 0.5f}, {1, 0},    {0.5f, 0}, {0.5f, 0.5f}};
    return PLACES[static_cast<int>(side)];
}

Rect UIWidget::Bounds() const {
    const vec2 origin = PlaceOf(pivot);
    return {-origin.x, -origin.y, 1, 1};
}

void UIWidget::MovePivot(UISide to) {
    const Rect before = Bounds();
    pivot = to;
    const Rect now = Bounds();
    const vec3 way = object->LocalScale() * vec3(before.x - now.x, before.y - now.y, 0);
    object->LocalPosition(object->LocalPosition() + object->LocalRotation() * way);
}

ScreenBox UIWidget::OnScreen(const View& view) const {
    const mat4& toWorld = object->ToWorld();
    const Rect bounds = Bounds();
    const vec2 right = view.ProjectDirection(vec3(toWorld[0])), up = view.ProjectDirection(vec3(toWorld[1]));
    return {view.ProjectPoint(vec3(toWorld[3])) + right * bounds.x + up * bounds.y, right * bounds.width,
            up * bounds.height};
}

void UIWidget::Settle(const Canvas& canvas, ScreenBox& box, vec2 pictureSize) {
    if (!box.IsUpright()) return;
    const vec2 size = glm::abs(vec2(box.right.x, box.up.y));
    const vec2 off = glm::abs(size * Screen::PixelDensity() - pictureSize);
    if (pictureSize != vec2(0) && (off.x > SAME_PIXEL || off.y > SAME_PIXEL)) return;
    const vec2 corner = canvas.SnapToPixel(box.corner), opposite = canvas.SnapToPixel(box.corner + box.right + box.up);
    box = {corner, {opposite.x - corner.x, 0}, {0, opposite.y - corner.y}};
}

bool UIWidget::IsAtRest() {
    const std::uint32_t moves = object->TransformVersion();
    const std::uint64_t frame = Time::Frame();
    const bool moved = moves != movesDrawn_ && frameDrawn_ + 1 == frame;
    movesDrawn_ = moves;
    frameDrawn_ = frame;
    return !moved;
}
