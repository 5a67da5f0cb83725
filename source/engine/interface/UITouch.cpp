#include "engine/interface/UITouch.h"

#include <algorithm>
#include <map>

#include "engine/input/ColliderContacts.h"
#include "engine/input/Input.h"
#include "engine/interface/Touchable.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIQuestion.h"
#include "engine/interface/UIRoot.h"
#include "engine/scene/Object.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Population.h"
#include "engine/time/Time.h"

namespace {
constexpr float DOUBLE_CLICK_SECONDS = 0.25f;
constexpr float DRAG_START_DISTANCE = 12;  // units; a finger that moves less only taps
constexpr float SCROLL_SPEED_FACTOR = 3;   // a list moves this many times as far as the wheel says

struct Touch {
    Lease<Object> object;
    Ref<UIRoot> root;
    Lease<UIDraggablePanel> panel;
    vec2 startPosition{0}, lastPosition{0};  // units
    bool isDragging = false;
};
std::map<int, Touch> touches;  // by the index of the finger

Lease<Object> lastClickedObject;
float lastClickTime = -1;
Ref<const UIRoot> modalRoot;

/// Calls a touch handler, such as "OnPress", of all behaviours of the object. Touchable behaviours are called by
/// `callTouchable`, all others by the name of the handler.
template <class TouchableCall>
void CallTouchHandlers(Object* object, const char* handlerName, const Argument& argument, bool includesDisabled,
                       TouchableCall callTouchable) {
    if (!object || !object->ActiveWithParents()) return;
    std::vector<Ref<Behaviour>> behaviours(object->Behaviours().begin(), object->Behaviours().end());
    for (const Ref<Behaviour>& behaviour : behaviours) {
        // An earlier behaviour may have destroyed this one or switched it off.
        if (!behaviour || !(includesDisabled || behaviour->IsOn())) continue;
        auto* touchable = dynamic_cast<Touchable*>(behaviour.Get());
        if (!touchable) {
            behaviour->TryCall(handlerName, argument);
            continue;
        }
        RunStep(*behaviour, handlerName, [&] { callTouchable(*touchable); });
    }
}

std::vector<UIRoot*> TouchableRootsFrontFirst() {
    std::vector<UIRoot*> roots = UIRoot::All();
    std::erase_if(roots, [](const UIRoot* root) {
        const bool isVisible = root->object->ActiveWithParents() && root->Camera() && root->Camera()->IsOn();
        return !isVisible || (modalRoot && root != modalRoot);
    });
    std::stable_sort(roots.begin(), roots.end(),
                     [](const UIRoot* a, const UIRoot* b) { return a->Camera()->order > b->Camera()->order; });
    return roots;
}

struct TouchTarget {
    Object* object = nullptr;
    UIRoot* root = nullptr;
};

TouchTarget FindTouchTarget(vec2 pixel) {
    for (UIRoot* root : TouchableRootsFrontFirst()) {
        const Ray ray = root->Camera()->RayThrough(pixel);
        const std::uint32_t mask = root->Camera()->VisibleLayers();
        const Collider* frontCollider = nullptr;
        float frontDistance = 0;
        for (const ColliderContacts::Shape& shape : ColliderContacts::Get().Shapes()) {
            const Collider* collider = shape.collider;
            if (!collider->IsOn() || !(LayerOf(collider->object) & mask)) continue;
            const float distance = collider->DistanceAlongRay(ray.origin, ray.direction);
            if (distance < 0 || (frontCollider && distance > frontDistance)) continue;
            if (frontCollider && distance == frontDistance && ColliderContacts::IsOlder(collider, frontCollider))
                continue;
            const UIPanel* panel = PanelAbove().FindIncluding(collider->object);
            if (panel && !panel->IsPointVisible(ray.origin + ray.direction * distance)) continue;
            frontCollider = collider;
            frontDistance = distance;
        }
        if (frontCollider) return {frontCollider->object, root};
    }
    return {};
}

bool IsInterfaceAt(vec2 pixel) { return modalRoot || FindTouchTarget(pixel).object; }

bool PressTouchedObject(const Finger& finger) {
    const TouchTarget target = FindTouchTarget(finger.position);
    if (!target.object) return false;
    if (!UIQuestion::AcceptsTouches(*target.object)) return true;
    Touch& touch = touches[finger.index];
    touch = {Lease(target.object), target.root, Lease(target.object->GetAbove<UIDraggablePanel>())};
    touch.startPosition = touch.lastPosition = target.root->ToUnits(finger.position);
    // A touch that stops a gliding list does not press the row that it hits.
    touch.isDragging = touch.panel && touch.panel->IsGlidingTooFastToTap();
    if (touch.panel) touch.panel->Press(true);
    CallTouchHandlers(target.object, "OnPress", true, /*includesDisabled=*/false,
                      [](Touchable& touchable) { touchable.OnPress(/*isPressed=*/true); });
    return true;
}

void MoveTouch(const Finger& finger) {
    const auto entry = touches.find(finger.index);
    if (entry == touches.end() || !entry->second.root) return;
    Touch& touch = entry->second;
    const vec2 position = touch.root->ToUnits(finger.position);
    if (!touch.isDragging && glm::length(position - touch.startPosition) < DRAG_START_DISTANCE) return;
    // The movement before the drag began does not count, otherwise the content would jump.
    const vec2 movement = touch.isDragging ? position - touch.lastPosition : vec2(0);
    touch.isDragging = true;
    touch.lastPosition = position;
    if (movement == vec2(0)) return;
    if (UIDraggablePanel* panel = touch.panel.Get()) RunStep(*panel, "Drag", [&] { panel->Drag(movement); });
    CallTouchHandlers(touch.object.Get(), "OnDrag", vec3(movement, 0), /*includesDisabled=*/false,
                      [movement](Touchable& touchable) { touchable.OnDrag(movement); });
}

void ReleaseTouch(const Finger& finger) {
    const auto entry = touches.find(finger.index);
    if (entry == touches.end()) return;
    const Touch touch = entry->second;
    touches.erase(entry);
    bool hasDraggedPanel = false;
    if (UIDraggablePanel* panel = touch.panel.Get())
        RunStep(*panel, "Press", [&] {
            panel->Press(false);
            hasDraggedPanel = touch.isDragging && panel->ShouldMove();
        });
    CallTouchHandlers(touch.object.Get(), "OnPress", false, /*includesDisabled=*/false,
                      [](Touchable& touchable) { touchable.OnPress(/*isPressed=*/false); });
    if (!touch.object || hasDraggedPanel || FindTouchTarget(finger.position).object != touch.object.Get()) return;

    const bool isDoubleClick =
        lastClickedObject.Get() == touch.object.Get() && Time::RealNow() - lastClickTime <= DOUBLE_CLICK_SECONDS;
    lastClickedObject = isDoubleClick ? Lease<Object>() : touch.object;
    lastClickTime = Time::RealNow();
    CallTouchHandlers(touch.object.Get(), "OnClick", {}, /*includesDisabled=*/true,
                      [](Touchable& touchable) { touchable.OnClick(); });
    if (isDoubleClick)
        CallTouchHandlers(touch.object.Get(), "OnDoubleClick", {}, /*includesDisabled=*/true,
                          [](Touchable& touchable) { touchable.OnDoubleClick(); });
}

bool ScrollPanelAt(vec2 pixel, float pixels) {
    const TouchTarget target = FindTouchTarget(pixel);
    if (!target.object) return modalRoot != nullptr;
    const float units = (target.root->ToUnits(pixel + vec2(0, pixels)) - target.root->ToUnits(pixel)).y;
    if (auto* panel = target.object->GetAbove<UIDraggablePanel>())
        RunStep(*panel, "Scroll", [&] { panel->Scroll(units * SCROLL_SPEED_FACTOR); });
    return true;
}
}  // namespace

void UITouch::ConnectToInput() {
    Input::widgets.hasWidgetAt = &IsInterfaceAt;
    Input::widgets.press = &PressTouchedObject;
    Input::widgets.move = &MoveTouch;
    Input::widgets.release = &ReleaseTouch;
    Input::widgets.scroll = &ScrollPanelAt;
    Input::widgets.isAlertOpen = [] { return modalRoot != nullptr; };
}

void UITouch::Reset() {
    touches.clear();
    lastClickedObject = {};
    modalRoot = nullptr;
}

Object* UITouch::ObjectAt(vec2 pixel) { return FindTouchTarget(pixel).object; }

void UITouch::RestrictTo(const UIRoot* root) { modalRoot = root; }
