/*
 * Places the object relative to the size of the `UIRoot` above it, once when enabled and again on
 * each `Screen::onDraw` until disabled.
 */
#include "engine/interface/UIAnchor.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UIRoot.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIAnchor);

void UIAnchor::OnEnabled() {
    UpdatePosition();
    Screen::onDraw.Add(this, &UIAnchor::UpdatePosition);
}
void UIAnchor::OnDisabled() { Screen::onDraw.Remove(this, &UIAnchor::UpdatePosition); }

void UIAnchor::UpdatePosition() {
    const UIRoot* root = object->GetAbove<UIRoot>();
    if (!root) return;
    // In the interface, the position (0, 0) is the middle of the screen.
    const vec2 size = root->Size();
    // With a width of 800, a fraction of 1 gives (1 - 0.5) * 800 = 400, before the offsets.
    const vec2 anchorPoint = (PointInBox(side) - 0.5f) * size + pixelOffset + relativeOffset * size;
    // Must be read before `Position` overwrites it, because z, and with `acrossOnly` also y, are
    // restored from it.
    const vec3 oldPosition = object->LocalPosition();
    object->Position(root->object->PointToWorld({anchorPoint, 0}));
    const vec3 newPosition = object->LocalPosition();
    object->LocalPosition({newPosition.x, acrossOnly ? oldPosition.y : newPosition.y, oldPosition.z});
}
