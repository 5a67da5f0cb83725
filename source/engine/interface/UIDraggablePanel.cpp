#include "engine/interface/UIDraggablePanel.h"

#include <algorithm>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Object.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(UIDraggablePanel);

namespace {
constexpr float RESISTANCE = 0.4f;  // the fraction of a drag beyond the limits that the content follows
constexpr float SPRING = 14, FRICTION = 4, STEADIER = 30;  // per second
constexpr float STANDS = 6;                                // units per second; slower movements are invisible
constexpr float SLIDES = 60;                               // units per second; faster content cannot be tapped
constexpr float NEARLY_THERE = 0.5f;                       // units
constexpr float WATCHES = 0.25f;  // seconds that resting content is still checked, because a pressed row rises late
}  // namespace

void UIDraggablePanel::OnCreated() { panel_ = object->GetOrAdd<UIPanel>(); }

Rect UIDraggablePanel::Bounds() const {
    vec2 low(0), high(0);
    bool found = false;
    for (const UIWidget* widget : object->AllBelow<UIWidget>()) {
        const Rect box = widget->Bounds();
        for (const vec2 corner : {vec2(box.x, box.y), vec2(box.x + box.width, box.y + box.height)}) {
            const vec2 place(object->PointToLocal(widget->object->PointToWorld({corner, 0})));
            low = found ? glm::min(low, place) : place;
            high = found ? glm::max(high, place) : place;
            found = true;
        }
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Rect UIDraggablePanel::Window() const {
    const Rect& range = panel_->clipRange;
    const vec2 soft = panel_->softness;
    return {range.x + soft.x, range.y + soft.y, range.width - 2 * soft.x, range.height - 2 * soft.y};
}

bool UIDraggablePanel::ShouldMove() const {
    const Rect window = Window(), content = Bounds();
    return (scale.x != 0 && content.width > window.width + NEARLY_THERE) ||
           (scale.y != 0 && content.height > window.height + NEARLY_THERE);
}

vec2 UIDraggablePanel::WayBack() const {
    const Rect window = Window(), content = Bounds();
    const float left = window.x - content.x, right = left + window.width - content.width;
    const float bottom = window.y - content.y, top = bottom + window.height - content.height;
    return {scale.x == 0 ? 0 : std::min(left, std::max(right, 0.0f)),
            scale.y == 0 ? 0 : std::max(top, std::min(bottom, 0.0f))};
}

void UIDraggablePanel::Move(vec2 way) {
    object->LocalPosition(object->LocalPosition() + vec3(way, 0));
    panel_->clipRange.x -= way.x;
    panel_->clipRange.y -= way.y;
}

void UIDraggablePanel::ResetPosition() {
    const Rect window = Window(), content = Bounds();
    const vec2 way(window.x - content.x, window.y + window.height - content.y - content.height);
    Move({scale.x == 0 ? 0 : way.x, scale.y == 0 ? 0 : way.y});
    glide_ = vec2(0);
    watches_ = 0;
}

void UIDraggablePanel::RestrictWithinBounds(bool instant) {
    if (instant)
        Move(WayBack());
    else
        watches_ = WATCHES;
}

bool UIDraggablePanel::Slides() const { return glm::length(glide_) > SLIDES; }

void UIDraggablePanel::Press(bool isPressed) {
    held_ = isPressed;
    if (isPressed) dragged_ = glide_ = vec2(0);
}

void UIDraggablePanel::Drag(vec2 movement) {
    if (!IsOn() || (disableDragIfFits && !ShouldMove())) return;
    vec2 way = movement * scale;
    if (restrictWithinPanel) {
        const vec2 back = WayBack();
        if (back.x * way.x < 0) way.x *= RESISTANCE;
        if (back.y * way.y < 0) way.y *= RESISTANCE;
    }
    Move(way);
    dragged_ += way;
    watches_ = WATCHES;
}

void UIDraggablePanel::Scroll(float units) {
    if (!IsOn() || held_ || !ShouldMove()) return;
    glide_ = vec2(0);
    Move(scale.y != 0 ? vec2(0, -units) : vec2(units, 0));
    RestrictWithinBounds(true);
}

void UIDraggablePanel::OnFrame() {
    const float delta = Time::RealDelta();
    if (watches_ <= 0 || delta <= 0) return;
    if (held_) {
        glide_ += (dragged_ / delta - glide_) * std::min(1.0f, STEADIER * delta);
        dragged_ = vec2(0);
        return;
    }
    const vec2 back = restrictWithinPanel ? WayBack() : vec2(0);
    // Content that glides beyond its limits stops there.
    if (back.x != 0) glide_.x = 0;
    if (back.y != 0) glide_.y = 0;
    if (!momentum) glide_ = vec2(0);
    const bool isBack = glm::length(back) < NEARLY_THERE;
    Move(isBack ? back + glide_ * delta : back * std::min(1.0f, SPRING * delta) + glide_ * delta);
    glide_ *= std::exp(-FRICTION * delta);
    watches_ = isBack && glm::length(glide_) <= STANDS ? watches_ - delta : WATCHES;
}

void UIDraggablePanel::OnDisabled() {
    held_ = false;  // content beyond its limits springs back when this is on again
    glide_ = vec2(0);
}
