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

/// A finger that has come down on the interface. A `Lease` is null when its object has been destroyed or returned to a
/// pool since.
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

/// Tells all behaviours of an object about a touch, by calling their function with the name `handlerName`, such as
/// "OnPress". There are two kinds of behaviours:
///
/// - Those derived from the class `Touchable` always have this function. `callTouchable` calls the function.
/// - Others may have a function with this name, too. The engine searches for the name, and passes `argument`.
///
/// Behaviours that are off are left out, unless `includesDisabled` is true.
void CallTouchHandlers(Object* object, const char* handlerName, const Argument& argument, bool includesDisabled,
                       auto callTouchable) {
    if (!object || !object->ActiveWithParents()) return;
    // A copy, because the called functions may add behaviours to the object.
    std::vector<Ref<Behaviour>> behaviours(object->Behaviours().begin(), object->Behaviours().end());
    for (const Ref<Behaviour>& behaviour : behaviours) {
        if (!behaviour) continue;
        if (!includesDisabled && !behaviour->IsOn()) continue;

        if (auto* touchable = dynamic_cast<Touchable*>(behaviour.Get()))
            RunAndLogErrors(*behaviour, handlerName, [&] { callTouchable(*touchable); });
        else
            behaviour->TryCall(handlerName, argument);  // does nothing if there is no such function
    }
}

/// Returns the interfaces that can be touched, beginning with the one in front. While an alert is open, this is only
/// the interface of the alert.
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

/// Returns the object that a touch at this pixel reaches. Searches the interfaces from front to back. The first one
/// with a collider at this pixel receives the touch, at its front collider.
TouchTarget FindTouchTarget(vec2 pixel) {
    for (UIRoot* root : TouchableRootsFrontFirst()) {
        const Ray ray = root->Camera()->RayThrough(pixel);
        const std::uint32_t visibleLayers = root->Camera()->VisibleLayers();
        const Collider* frontCollider = nullptr;
        float frontDistance = 0;
        for (const ColliderContacts::Shape& shape : ColliderContacts::Get().Shapes()) {
            const Collider* collider = shape.collider;
            if (!collider->IsOn() || !(LayerOf(collider->object) & visibleLayers)) continue;
            const float distance = collider->DistanceAlongRay(ray.origin, ray.direction);
            if (distance < 0) continue;  // the ray misses the collider

            // Skip colliders behind the front one. Of two colliders at the same distance, the younger one is in front.
            if (frontCollider && distance > frontDistance) continue;
            const bool isEquallyNear = frontCollider && distance == frontDistance;
            if (isEquallyNear && ColliderContacts::IsOlder(collider, frontCollider)) continue;

            // The object may be in a panel that shows only a part of its content, such as a long list. The hidden part
            // cannot be touched. `FindIncluding` returns the panel on the object itself or on its nearest parent that
            // has one, or null.
            const UIPanel* panel = PanelAbove().FindIncluding(collider->object);
            const vec3 touchedPoint = ray.origin + ray.direction * distance;
            const bool isHidden = panel && !panel->IsPointVisible(touchedPoint);
            if (isHidden) continue;

            frontCollider = collider;
            frontDistance = distance;
        }
        if (frontCollider) return {frontCollider->object, root};
    }
    return {};
}

/// While an alert is open, the whole screen counts as interface, so that nothing behind the alert can be touched.
bool IsInterfaceAt(vec2 pixel) { return modalRoot || FindTouchTarget(pixel).object; }

/// Handles a finger that comes down. Returns whether the finger touches the interface.
bool PressTouchedObject(const Finger& finger) {
    const TouchTarget target = FindTouchTarget(finger.position);
    if (!target.object) return false;

    // A question that has just appeared ignores touches, so that the player does not answer by accident. The finger
    // touches the interface all the same.
    const bool isIgnored = !UIQuestion::AcceptsTouches(*target.object);
    if (isIgnored) return true;

    // Remember what the finger touches. A `Lease` is a pointer that becomes null when its object returns to a pool.
    Touch& touch = touches[finger.index];
    UIDraggablePanel* panel = target.object->GetAbove<UIDraggablePanel>();
    touch = {Lease(target.object), target.root, Lease(panel)};
    touch.startPosition = touch.lastPosition = target.root->ToUnits(finger.position);

    // A touch on a gliding list stops the list, and counts as a drag, so that the row under the finger is not clicked.
    touch.isDragging = touch.panel && touch.panel->IsGlidingTooFastToTap();
    if (touch.panel) touch.panel->Press(/*isPressed=*/true);

    CallTouchHandlers(target.object, "OnPress", /*argument=*/true, /*includesDisabled=*/false,
                      [](Touchable& touchable) { touchable.OnPress(/*isPressed=*/true); });
    return true;
}

/// Drags the touched object and its panel when the finger moves. Short movements do not count, because they are taps.
void MoveTouch(const Finger& finger) {
    const auto entry = touches.find(finger.index);
    if (entry == touches.end() || !entry->second.root) return;  // the touched interface may have been destroyed
    Touch& touch = entry->second;
    const vec2 position = touch.root->ToUnits(finger.position);
    if (!touch.isDragging && glm::length(position - touch.startPosition) < DRAG_START_DISTANCE) return;
    // The movement before the drag began does not count, otherwise the content would jump.
    const vec2 movement = touch.isDragging ? position - touch.lastPosition : vec2(0);
    touch.isDragging = true;
    touch.lastPosition = position;
    if (movement == vec2(0)) return;
    if (UIDraggablePanel* panel = touch.panel.Get()) RunAndLogErrors(*panel, "Drag", [&] { panel->Drag(movement); });
    CallTouchHandlers(touch.object.Get(), "OnDrag", /*argument=*/vec3(movement, 0), /*includesDisabled=*/false,
                      [movement](Touchable& touchable) { touchable.OnDrag(movement); });
}

/// Ends a touch. Clicks the touched object if the finger is still over it and has not scrolled a panel.
void ReleaseTouch(const Finger& finger) {
    const auto entry = touches.find(finger.index);
    if (entry == touches.end()) return;
    const Touch touch = entry->second;
    touches.erase(entry);

    // Release the panel and the object.
    bool hasScrolled = false;
    if (UIDraggablePanel* panel = touch.panel.Get())
        RunAndLogErrors(*panel, "Press", [&] {
            panel->Press(/*isPressed=*/false);
            // `ShouldMove` returns false if all of the content is visible. Then there is nothing to scroll.
            hasScrolled = touch.isDragging && panel->ShouldMove();
        });
    CallTouchHandlers(touch.object.Get(), "OnPress", /*argument=*/false, /*includesDisabled=*/false,
                      [](Touchable& touchable) { touchable.OnPress(/*isPressed=*/false); });

    // Click the object.
    if (!touch.object || hasScrolled) return;
    const bool isOverSameObject = FindTouchTarget(finger.position).object == touch.object.Get();
    if (!isOverSameObject) return;
    const bool isDoubleClick =
        lastClickedObject.Get() == touch.object.Get() && Time::RealNow() - lastClickTime <= DOUBLE_CLICK_SECONDS;
    lastClickedObject = isDoubleClick ? Lease<Object>() : touch.object;  // a third click is a single one again
    lastClickTime = Time::RealNow();
    // Disabled behaviours receive clicks, too, so that a locked button can explain why it is locked.
    CallTouchHandlers(touch.object.Get(), "OnClick", /*argument=*/{}, /*includesDisabled=*/true,
                      [](Touchable& touchable) { touchable.OnClick(); });
    if (isDoubleClick)
        CallTouchHandlers(touch.object.Get(), "OnDoubleClick", /*argument=*/{}, /*includesDisabled=*/true,
                          [](Touchable& touchable) { touchable.OnDoubleClick(); });
}

/// Scrolls the panel at this position with the mouse wheel. Returns false if the wheel may zoom the battle instead.
bool ScrollPanelAt(vec2 pixel, float wheelPixels) {
    const TouchTarget target = FindTouchTarget(pixel);
    if (!target.object) return modalRoot != nullptr;  // while an alert is open, nothing behind it may zoom
    // Converts the distance to units of the interface.
    const float scrollDistance = (target.root->ToUnits(pixel + vec2(0, wheelPixels)) - target.root->ToUnits(pixel)).y;
    if (auto* panel = target.object->GetAbove<UIDraggablePanel>())
        RunAndLogErrors(*panel, "Scroll", [&] { panel->Scroll(scrollDistance * SCROLL_SPEED_FACTOR); });
    return true;
}
}  // namespace

/// Lets the input pass touches and turns of the mouse wheel to the functions above.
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
