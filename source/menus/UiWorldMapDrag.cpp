#include "menus/UiWorldMapDrag.h"

#include <algorithm>
#include <cmath>

#include "core/Instant.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"

DESCRIBED_BEHAVIOUR(UiWorldMapDrag);

namespace {
// The screen size that the map is drawn for.
constexpr float oriScreenWidth = 1334, oriScreenHeight = 750;
constexpr float tweenTime = 0.5f;
constexpr float MIN_DRAG_OFFSET = 5;
// At these heights the map fits the screen and cannot be dragged.
constexpr int HEIGHTS_WITHOUT_DRAG[] = {768, 1080};
}  // namespace

void UiWorldMapDrag::OnCreated() { uiWorldMapDrag = this; }

void UiWorldMapDrag::CanDrag(bool canDrag) {
    if (uiWorldMapDrag) uiWorldMapDrag->_canDrag = canDrag;
}

/// Calculates how far the player can drag the map, from the size of the screen and the size that the map is drawn for.
void UiWorldMapDrag::OnStarted() {
    const int height = UiMenuController::ManualHeight();
    // `aspectRatioRev` is the width of the screen divided by its height.
    const float width = std::nearbyint(Instant::aspectRatioRev() * static_cast<float>(height));
    allowDrag = std::find(std::begin(HEIGHTS_WITHOUT_DRAG), std::end(HEIGHTS_WITHOUT_DRAG), height) ==
                std::end(HEIGHTS_WITHOUT_DRAG);

    const auto setOffsetLimits = [](float centre, float dragRange, float& minOffset, float& maxOffset) {
        minOffset = maxOffset = 0;
        if (std::abs(centre - dragRange / 2) < MIN_DRAG_OFFSET) return;
        minOffset = centre - dragRange / 2;
        maxOffset = centre + dragRange / 2;
    };
    setOffsetLimits(initPos.x, std::abs(oriScreenWidth - width), minOffsetX, maxOffsetX);
    setOffsetLimits(initPos.y, std::abs(oriScreenHeight - static_cast<float>(height)), minOffsetY, maxOffsetY);
}

/// Lets the player drag the map. `mouseDownJor` is true while the player holds it.
void UiWorldMapDrag::OnFrame() {
    if (!_canDrag || !allowDrag || UiMenuController::OpenedPanelAmt() > 1 || tweenRequest != 0) {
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
        object->LocalPosition(lockScreen ? MapPosClamped(draggedPosition) : draggedPosition);
    }
}

vec3 UiWorldMapDrag::MapPosClamped(vec3 position) const {
    return {std::clamp(position.x, minOffsetX, maxOffsetX), std::clamp(position.y, minOffsetY, maxOffsetY), position.z};
}

/// Scrolls to the upper part of the map for -1, and to the lower part for 1. Returns the duration in seconds.
float UiWorldMapDrag::SetTweenRequest(int direction) {
    if (!uiWorldMapDrag || direction == 0 || !uiWorldMapDrag->allowDrag) return tweenTime;
    UiWorldMapDrag& map = *uiWorldMapDrag;
    map.tweenRequest = direction;
    Tween::MoveLocal(
        map.object,
        {std::clamp(0.0f, map.minOffsetX, map.maxOffsetX), direction < 0 ? map.minOffsetY : map.maxOffsetY, 0},
        tweenTime, Instant::Hash("NoTweenRequest", map.object));
    return tweenTime;
}

void UiWorldMapDrag::CancelTweenRequest() {
    if (!uiWorldMapDrag || uiWorldMapDrag->tweenRequest == 0) return;
    Tween::CancelAll(uiWorldMapDrag->object);
    uiWorldMapDrag->tweenRequest = 0;
}
