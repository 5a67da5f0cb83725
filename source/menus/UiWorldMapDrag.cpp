#include "menus/UiWorldMapDrag.h"

#include <algorithm>
#include <cmath>

#include "core/Instant.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"

DESCRIBED_BEHAVIOUR(UiWorldMapDrag);

namespace {
// The map can be dragged by the difference between the size of the screen and this size.
constexpr float oriScreenWidth = 1334, oriScreenHeight = 750;
constexpr float tweenTime = 0.5f;
constexpr float MIN_DRAG_OFFSET = 5;
// The map cannot be dragged if the interface has one of these heights. At present, its height is always 768.
constexpr int HEIGHTS_WITHOUT_DRAGGING[] = {768, 1080};
}  // namespace

void UiWorldMapDrag::OnCreated() { uiWorldMapDrag = this; }

void UiWorldMapDrag::CanDrag(bool canDrag) {
    if (uiWorldMapDrag) uiWorldMapDrag->_canDrag = canDrag;
}

/// Decides whether the player can drag the map on this screen, and how far. At present, he never can, because the
/// height of the interface is always 768, and the map cannot be dragged at this height.
void UiWorldMapDrag::OnStarted() {
    const int height = UiMenuController::ManualHeight();
    allowDrag = std::ranges::find(HEIGHTS_WITHOUT_DRAGGING, height) == std::end(HEIGHTS_WITHOUT_DRAGGING);

    // The size of the screen in units of the interface. `aspectRatioRev` returns the width divided by the height.
    const auto screenHeight = static_cast<float>(height);
    const float screenWidth = std::nearbyint(Instant::aspectRatioRev() * screenHeight);

    // The original screen is 1334 x 750 units large. On a screen that is 100 units wider or narrower, the player can
    // drag the map by 50 units to the left and to the right. The same applies to the height.
    const auto setLimits = [](float startPosition, float originalSize, float size, float& minimum, float& maximum) {
        const float dragDistance = std::abs(originalSize - size) / 2;
        minimum = startPosition - dragDistance;
        maximum = startPosition + dragDistance;
        const bool isTooLittleToDrag = std::abs(minimum) < MIN_DRAG_OFFSET;  // `startPosition` is 0
        if (isTooLittleToDrag) minimum = maximum = 0;
    };
    setLimits(initPos.x, oriScreenWidth, screenWidth, minOffsetX, maxOffsetX);
    setLimits(initPos.y, oriScreenHeight, screenHeight, minOffsetY, maxOffsetY);
}

/// Lets the player drag the map with a finger. `mouseDownJor` is true while he holds the map.
void UiWorldMapDrag::OnFrame() {
    const bool isDragDisabled = !_canDrag || !allowDrag;
    const bool isOtherScreenOpen = UiMenuController::OpenedPanelAmt() > 1;  // the map itself counts as one panel
    const bool isScrollingItself = tweenRequest != 0;
    if (isDragDisabled || isOtherScreenOpen || isScrollingItself) {
        mouseDownJor = false;
        return;
    }
    if (Input::PointerDown()) {
        mouseDownJor = true;
        startMousePos = Input::Pointer();
        startMapPos = object->LocalPosition();
    } else if (Input::PointerReleased()) {
        mouseDownJor = false;
    } else if (mouseDownJor && glm::distance(startMousePos, Input::Pointer()) > minDragDist) {
        const vec3 draggedPosition = startMapPos + vec3((Input::Pointer() - startMousePos) * speed, 0);
        // With `lockScreen`, the edge of the map cannot be dragged into the screen.
        object->LocalPosition(lockScreen ? MapPosClamped(draggedPosition) : draggedPosition);
    }
}

vec3 UiWorldMapDrag::MapPosClamped(vec3 position) const {
    return {std::clamp(position.x, minOffsetX, maxOffsetX), std::clamp(position.y, minOffsetY, maxOffsetY), position.z};
}

/// Scrolls the map to its upper part (-1) or to its lower part (1). Returns the duration in seconds, even if the map
/// cannot scroll.
float UiWorldMapDrag::SetTweenRequest(int direction) {
    if (!uiWorldMapDrag || direction == 0 || !uiWorldMapDrag->allowDrag) return tweenTime;
    UiWorldMapDrag& map = *uiWorldMapDrag;
    map.tweenRequest = direction;
    const float targetX = std::clamp(0.0f, map.minOffsetX, map.maxOffsetX);  // the middle of the map
    // To show its upper part, the map itself moves down, to its smallest y.
    const bool showsUpperPart = direction < 0;
    const float targetY = showsUpperPart ? map.minOffsetY : map.maxOffsetY;
    // At the end, `NoTweenRequest` resets `tweenRequest`.
    Tween::MoveLocal(map.object, {targetX, targetY, 0}, tweenTime,
                     {.onComplete = "NoTweenRequest", .onCompleteTarget = map.object});
    return tweenTime;
}

void UiWorldMapDrag::CancelTweenRequest() {
    if (!uiWorldMapDrag || uiWorldMapDrag->tweenRequest == 0) return;
    Tween::CancelAll(uiWorldMapDrag->object);
    uiWorldMapDrag->tweenRequest = 0;
}
