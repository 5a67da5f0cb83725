/*
 * Sets the object's scale to a share of the size of the root above it, when enabled and after each
 * screen resize until disabled.
 */
#include "engine/interface/UIStretch.h"

#include "engine/data/ClassTable.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UIRoot.h"

DESCRIBED_BEHAVIOUR(UIStretch);

void UIStretch::OnEnabled() {
    Screen::onResized.Add(this, &UIStretch::UpdateSize);
    UpdateSize();
}

void UIStretch::OnDisabled() { Screen::onResized.Remove(this, &UIStretch::UpdateSize); }

void UIStretch::UpdateSize() {
    if (const UIRoot* root = object->GetAbove<UIRoot>()) object->LocalScale(vec3(root->Size() * part, 1));
}
