#include "engine/interface/UITouch.h"

#include <algorithm>
#include <map>

#include "engine/input/Input.h"
#include "engine/input/Touches.h"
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
constexpr float DOUBLE_CLICK = 0.25f;
constexpr float STEADY = 12;      // units that a finger may move before it drags
constexpr float SCROLL_PACE = 3;  // the wheel moves a list this much further than it moves a pinch

struct Touch {
    Lease<Object> object;
    Ref<UIRoot> root;
    Lease<UIDraggablePanel> panel;
    vec2 start{0}, last{0};  // units
    bool drags = false;
};
std::map<int, Touch> touches;  // by the index of the finger

Lease<Object> clicked;
float clickedAt = -1;
Ref<const UIRoot> only;

/// Calls `typed` on all behaviours that are Touchable, and the operation of this name on all others.
template <class Typed>
void Tell(Object* object, const char* name, const Argument& argument, bool alsoDisabled, Typed typed) {
    if (!object || !object->ActiveWithParents()) return;
    std::vector<Ref<Behaviour>> hearers(object->Behaviours().begin(), object->Behaviours().end());
    for (const Ref<Behaviour>& hearer : hearers) {
        // An earlier behaviour may have destroyed this one or switched it off.
        if (!hearer || !(alsoDisabled || hearer->IsOn())) continue;
        auto* touchable = dynamic_cast<Touchable*>(hearer.Get());
        if (!touchable) {
            hearer->TryCall(name, argument);
            continue;
        }
        RunStep(*hearer, name, [&] { typed(*touchable); });
    }
}

std::vector<UIRoot*> FrontFirst() {
    std::vector<UIRoot*> roots = UIRoot::All();
    std::erase_if(roots, [](const UIRoot* root) {
        const bool isSeen = root->object->ActiveWithParents() && root->Camera() && root->Camera()->IsOn();
        return !isSeen || (only && root != only);
    });
    std::stable_sort(roots.begin(), roots.end(),
                     [](const UIRoot* a, const UIRoot* b) { return a->Camera()->order > b->Camera()->order; });
    return roots;
}

struct Found {
    Object* object = nullptr;
    UIRoot* root = nullptr;
};

Found Find(vec2 pixel) {
    for (UIRoot* root : FrontFirst()) {
        const Ray ray = root->Camera()->RayThrough(pixel);
        const std::uint32_t mask = root->Camera()->VisibleLayers();
        const Collider* front = nullptr;
        float nearest = 0;
        for (const ColliderContacts::Shape& shape : ColliderContacts::Get().Shapes()) {
            const Collider* collider = shape.collider;
            if (!collider->IsOn() || !(LayerOf(collider->object) & mask)) continue;
            const float distance = collider->DistanceAlongRay(ray.origin, ray.direction);
            if (distance < 0 || (front && distance > nearest)) continue;
            if (front && distance == nearest && ColliderContacts::IsOlder(collider, front)) continue;
            const UIPanel* panel = PanelAbove().Of(collider->object);
            if (panel && !panel->Shows(ray.origin + ray.direction * distance)) continue;
            front = collider;
            nearest = distance;
        }
        if (front) return {front->object, root};
    }
    return {};
}

bool Covers(vec2 pixel) { return only || Find(pixel).object; }

bool Press(const Finger& finger) {
    const Found found = Find(finger.position);
    if (!found.object) return false;
    if (!UIQuestion::Listens(*found.object)) return true;
    Touch& touch = touches[finger.index];
    touch = {Lease(found.object), found.root, Lease(found.object->GetAbove<UIDraggablePanel>())};
    touch.start = touch.last = found.root->ToUnits(finger.position);
    // A touch that stops a gliding list does not press the row that it hits.
    touch.drags = touch.panel && touch.panel->Slides();
    if (touch.panel) touch.panel->Press(true);
    Tell(found.object, "OnPress", true, false, [](Touchable& it) { it.OnPress(true); });
    return true;
}

void Move(const Finger& finger) {
    const auto found = touches.find(finger.index);
    if (found == touches.end() || !found->second.root) return;
    Touch& touch = found->second;
    const vec2 now = touch.root->ToUnits(finger.position);
    if (!touch.drags && glm::length(now - touch.start) < STEADY) return;
    // The movement before the drag began does not count, otherwise the content would jump.
    const vec2 way = touch.drags ? now - touch.last : vec2(0);
    touch.drags = true;
    touch.last = now;
    if (way == vec2(0)) return;
    if (UIDraggablePanel* panel = touch.panel.Get()) RunStep(*panel, "Drag", [&] { panel->Drag(way); });
    Tell(touch.object.Get(), "OnDrag", vec3(way, 0), false, [way](Touchable& it) { it.OnDrag(way); });
}

void Release(const Finger& finger) {
    const auto found = touches.find(finger.index);
    if (found == touches.end()) return;
    const Touch touch = found->second;
    touches.erase(found);
    bool draggedAway = false;
    if (UIDraggablePanel* panel = touch.panel.Get())
        RunStep(*panel, "Press", [&] {
            panel->Press(false);
            draggedAway = touch.drags && panel->ShouldMove();
        });
    Tell(touch.object.Get(), "OnPress", false, false, [](Touchable& it) { it.OnPress(false); });
    if (!touch.object || draggedAway || Find(finger.position).object != touch.object.Get()) return;

    const bool isSecond = clicked.Get() == touch.object.Get() && Time::RealNow() - clickedAt <= DOUBLE_CLICK;
    clicked = isSecond ? Lease<Object>() : touch.object;
    clickedAt = Time::RealNow();
    Tell(touch.object.Get(), "OnClick", {}, true, [](Touchable& it) { it.OnClick(); });
    if (isSecond) Tell(touch.object.Get(), "OnDoubleClick", {}, true, [](Touchable& it) { it.OnDoubleClick(); });
}

bool Scroll(vec2 pixel, float pixels) {
    const Found found = Find(pixel);
    if (!found.object) return only != nullptr;
    const float units = (found.root->ToUnits(pixel + vec2(0, pixels)) - found.root->ToUnits(pixel)).y;
    if (auto* panel = found.object->GetAbove<UIDraggablePanel>())
        RunStep(*panel, "Scroll", [&] { panel->Scroll(units * SCROLL_PACE); });
    return true;
}
}  // namespace

void UITouch::Open() {
    Input::widgets.hasWidgetAt = &Covers;
    Input::widgets.press = &Press;
    Input::widgets.move = &Move;
    Input::widgets.release = &Release;
    Input::widgets.scroll = &Scroll;
    Input::widgets.isAlertOpen = [] { return only != nullptr; };
}

void UITouch::Close() {
    touches.clear();
    clicked = {};
    only = nullptr;
}

Object* UITouch::At(vec2 pixel) { return Find(pixel).object; }

void UITouch::Only(const UIRoot* root) { only = root; }
