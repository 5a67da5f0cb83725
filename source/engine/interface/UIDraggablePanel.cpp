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
constexpr float DRAG_FACTOR_BEYOND_LIMITS = 0.4f;  // content beyond its limits follows only this part of a drag
constexpr float SPRING_BACK_RATE = 14, GLIDE_FRICTION = 4, VELOCITY_SMOOTHING = 30;  // per second
constexpr float STOPPED_SPEED = 6;          // units per second; slower movements are invisible
constexpr float MAX_TAPPABLE_SPEED = 60;    // units per second; faster content cannot be tapped
constexpr float DISTANCE_TOLERANCE = 0.5f;  // units
// How long `OnFrame` still checks content that has come to rest. A button in the content may still be rising after a
// press, which changes the bounds of the content.
constexpr float IDLE_DELAY_SECONDS = 0.25f;
}  // namespace

void UIDraggablePanel::OnCreated() { panel_ = object->GetOrAdd<UIPanel>(); }

/// Returns the smallest box around all widgets of the content, in this object's coordinates.
Rect UIDraggablePanel::ContentBounds() const {
    vec2 lowerLeft(0), upperRight(0);
    bool hasWidget = false;
    for (const UIWidget* widget : object->AllBelow<UIWidget>()) {
        const Rect box = widget->Bounds();
        for (const vec2 corner : {vec2(box.x, box.y), vec2(box.x + box.width, box.y + box.height)}) {
            const vec2 position(object->PointToLocal(widget->object->PointToWorld({corner, 0})));
            lowerLeft = hasWidget ? glm::min(lowerLeft, position) : position;
            upperRight = hasWidget ? glm::max(upperRight, position) : position;
            hasWidget = true;
        }
    }
    return {lowerLeft.x, lowerLeft.y, upperRight.x - lowerLeft.x, upperRight.y - lowerLeft.y};
}

Rect UIDraggablePanel::VisibleArea() const {
    const Rect& range = panel_->clipRange;
    const vec2 softEdge = panel_->softness;
    return {range.x + softEdge.x, range.y + softEdge.y, range.width - 2 * softEdge.x, range.height - 2 * softEdge.y};
}

bool UIDraggablePanel::ShouldMove() const {
    const Rect visibleArea = VisibleArea(), content = ContentBounds();
    return (scale.x != 0 && content.width > visibleArea.width + DISTANCE_TOLERANCE) ||
           (scale.y != 0 && content.height > visibleArea.height + DISTANCE_TOLERANCE);
}

/// Returns how far the content must move to fill the visible area again, or (0, 0) if it fills it already. Content that
/// is smaller than this area belongs to its upper left.
vec2 UIDraggablePanel::OffsetBackIntoLimits() const {
    const Rect visibleArea = VisibleArea(), content = ContentBounds();
    const float alignLeft = visibleArea.x - content.x, alignRight = alignLeft + visibleArea.width - content.width;
    const float alignBottom = visibleArea.y - content.y, alignTop = alignBottom + visibleArea.height - content.height;
    return {scale.x == 0 ? 0 : std::min(alignLeft, std::max(alignRight, 0.0f)),
            scale.y == 0 ? 0 : std::max(alignTop, std::min(alignBottom, 0.0f))};
}

/// Moves the object, and its clip range the opposite way, so that the visible area stays in place on the screen.
void UIDraggablePanel::MoveContent(vec2 offset) {
    object->LocalPosition(object->LocalPosition() + vec3(offset, 0));
    panel_->clipRange.x -= offset.x;
    panel_->clipRange.y -= offset.y;
}

void UIDraggablePanel::ResetPosition() {
    const Rect visibleArea = VisibleArea(), content = ContentBounds();
    const vec2 offset(visibleArea.x - content.x, visibleArea.y + visibleArea.height - content.y - content.height);
    MoveContent({scale.x == 0 ? 0 : offset.x, scale.y == 0 ? 0 : offset.y});
    glideVelocity_ = vec2(0);
    secondsUntilIdle_ = 0;
}

void UIDraggablePanel::RestrictWithinBounds(bool isInstant) {
    if (isInstant)
        MoveContent(OffsetBackIntoLimits());
    else
        secondsUntilIdle_ = IDLE_DELAY_SECONDS;
}

bool UIDraggablePanel::IsGlidingTooFastToTap() const { return glm::length(glideVelocity_) > MAX_TAPPABLE_SPEED; }

void UIDraggablePanel::Press(bool isPressed) {
    isHeld_ = isPressed;
    if (isPressed) dragSinceLastFrame_ = glideVelocity_ = vec2(0);
}

/// Moves the content with the finger. Content that is dragged beyond its limits follows only slowly.
void UIDraggablePanel::Drag(vec2 movement) {
    if (!IsOn()) return;
    const bool isDragDisabled = disableDragIfFits && !ShouldMove();  // because all of the content is visible
    if (isDragDisabled) return;
    vec2 offset = movement * scale;  // `scale` is 0 for an axis on which the content cannot move
    if (restrictWithinPanel) {
        const vec2 offsetBack = OffsetBackIntoLimits();
        // Opposite signs: the finger drags the content even farther beyond its limits.
        const bool movesAwayX = offsetBack.x * offset.x < 0, movesAwayY = offsetBack.y * offset.y < 0;
        if (movesAwayX) offset.x *= DRAG_FACTOR_BEYOND_LIMITS;
        if (movesAwayY) offset.y *= DRAG_FACTOR_BEYOND_LIMITS;
    }
    MoveContent(offset);
    dragSinceLastFrame_ += offset;
    secondsUntilIdle_ = IDLE_DELAY_SECONDS;  // lets `OnFrame` move the content after its release
}

void UIDraggablePanel::Scroll(float units) {
    if (!IsOn() || isHeld_ || !ShouldMove()) return;
    glideVelocity_ = vec2(0);
    MoveContent(scale.y != 0 ? vec2(0, -units) : vec2(units, 0));
    RestrictWithinBounds(/*isInstant=*/true);
}

/// Moves the content of the panel after the player has dragged and released it. The content glides on, and springs back
/// if it has been dragged too far.
void UIDraggablePanel::OnFrame() {
    const float delta = Time::RealDelta();
    const bool hasNothingToMove = secondsUntilIdle_ <= 0;
    if (hasNothingToMove || delta <= 0) return;

    // While a finger drags the content, only measure the speed. The content glides on with this speed later.
    if (isHeld_) {
        const vec2 dragVelocity = dragSinceLastFrame_ / delta;
        glideVelocity_ += (dragVelocity - glideVelocity_) * std::min(1.0f, VELOCITY_SMOOTHING * delta);
        dragSinceLastFrame_ = vec2(0);
        return;
    }

    // Content beyond its limits stops gliding.
    const vec2 offsetBack = restrictWithinPanel ? OffsetBackIntoLimits() : vec2(0);
    if (offsetBack.x != 0) glideVelocity_.x = 0;
    if (offsetBack.y != 0) glideVelocity_.y = 0;
    if (!momentum) glideVelocity_ = vec2(0);

    // Glide on, and spring back by a part of the way in each frame. A tiny rest of the way is done at once.
    const bool isWithinLimits = glm::length(offsetBack) < DISTANCE_TOLERANCE;
    const float springFraction = isWithinLimits ? 1 : std::min(1.0f, SPRING_BACK_RATE * delta);
    MoveContent(offsetBack * springFraction + glideVelocity_ * delta);
    glideVelocity_ *= std::exp(-GLIDE_FRICTION * delta);

    // When the content stands still, check its limits a moment longer, because its size can still change. For example,
    // a button in the content moves back to its place after a press.
    const bool standsStill = isWithinLimits && glm::length(glideVelocity_) <= STOPPED_SPEED;
    if (standsStill)
        secondsUntilIdle_ -= delta;
    else
        secondsUntilIdle_ = IDLE_DELAY_SECONDS;
}

void UIDraggablePanel::OnDisabled() {
    isHeld_ = false;  // content beyond its limits springs back when this is on again
    glideVelocity_ = vec2(0);
}
