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
constexpr float TOO_LITTLE = 5;
// At these heights the map fits the screen and cannot be dragged.
constexpr int STILL_HEIGHTS[] = {768, 1080};
}  // namespace

void UiWorldMapDrag::OnCreated() { uiWorldMapDrag = this; }

void UiWorldMapDrag::CanDrag(bool canDrag) {
    if (uiWorldMapDrag) uiWorldMapDrag->_canDrag = canDrag;
}

void UiWorldMapDrag::OnStarted() {
    const int height = UiMenuController::ManualHeight();
    const float width = std::nearbyint(Instant::aspectRatioRev() * static_cast<float>(height));
    allowDrag = std::find(std::begin(STILL_HEIGHTS), std::end(STILL_HEIGHTS), height) == std::end(STILL_HEIGHTS);

    const auto limits = [](float middle, float room, float& lowest, float& highest) {
        lowest = highest = 0;
        if (std::abs(middle - room / 2) < TOO_LITTLE) return;
        lowest = middle - room / 2;
        highest = middle + room / 2;
    };
    limits(initPos.x, std::abs(oriScreenWidth - width), minOffsetX, maxOffsetX);
    limits(initPos.y, std::abs(oriScreenHeight - static_cast<float>(height)), minOffsetY, maxOffsetY);
}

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
        const vec3 place = startMapPos + vec3((Input::Pointer() - startMousePos) * speed, 0);
        object->LocalPosition(lockScreen ? MapPosClamped(place) : place);
    }
}

vec3 UiWorldMapDrag::MapPosClamped(vec3 _pos) const {
    return {std::clamp(_pos.x, minOffsetX, maxOffsetX), std::clamp(_pos.y, minOffsetY, maxOffsetY), _pos.z};
}

float UiWorldMapDrag::SetTweenRequest(int _req) {
    if (!uiWorldMapDrag || _req == 0 || !uiWorldMapDrag->allowDrag) return tweenTime;
    UiWorldMapDrag& map = *uiWorldMapDrag;
    map.tweenRequest = _req;
    Tween::MoveLocal(map.object,
                     {std::clamp(0.0f, map.minOffsetX, map.maxOffsetX), _req < 0 ? map.minOffsetY : map.maxOffsetY, 0},
                     tweenTime, Instant::Hash("NoTweenRequest", map.object));
    return tweenTime;
}

void UiWorldMapDrag::CancelTweenRequest() {
    if (!uiWorldMapDrag || uiWorldMapDrag->tweenRequest == 0) return;
    Tween::CancelAll(uiWorldMapDrag->object);
    uiWorldMapDrag->tweenRequest = 0;
}
