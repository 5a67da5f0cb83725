#include "engine/interface/UIAnchor.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UIRoot.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIAnchor);

void UIAnchor::OnEnabled() {
    Place();
    Screen::onDraw.Add(this, &UIAnchor::Place);
}
void UIAnchor::OnDisabled() { Screen::onDraw.Remove(this, &UIAnchor::Place); }

void UIAnchor::Place() {
    const UIRoot* root = object->GetAbove<UIRoot>();
    if (!root) return;
    const vec2 size = root->Size();
    const vec2 from = (PlaceOf(side) - 0.5f) * size + pixelOffset + relativeOffset * size;
    const vec3 before = object->LocalPosition();
    object->Position(root->object->PointToWorld({from, 0}));
    const vec3 now = object->LocalPosition();
    object->LocalPosition({now.x, acrossOnly ? before.y : now.y, before.z});
}
