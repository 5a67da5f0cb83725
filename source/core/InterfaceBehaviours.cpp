#include "core/InterfaceBehaviours.h"

#include <algorithm>

#include "core/Helper.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UISprite.h"
#include "engine/interface/UITexture.h"

DESCRIBED_BEHAVIOUR(UIScrollBar);
DESCRIBED_BEHAVIOUR(SamePicture);

void UIScrollBar::OnStarted() {
    length = object->LocalScale().y;
    top = object->LocalPosition().y;
    Screen::onDraw.Add(this, &UIScrollBar::Follow);  // the list has its final place for this frame by then
}

void UIScrollBar::Follow() {
    const float place = list->object->LocalPosition().y;
    if (!IsOn() || shownFor == place) return;
    shownFor = place;
    Fit();
}

void UIScrollBar::Fit() {
    const UIPanel* panel = list->object->Get<UIPanel>();
    const Rect all = list->ContentBounds(), window = panel->clipRange;
    const float soft = panel->softness.y;
    const float part = std::min(1.0f, (window.height - 2 * soft) / all.height);
    object->Get<UISprite>()->Enabled(part < 1);
    if (trough) trough->Enabled(part < 1);
    const float above = (all.y + all.height - window.y - window.height + soft) / all.height;
    Helper::rescaleY(object, length * part);
    Helper::reposLocalY(object, top - length * std::clamp(above, 0.0f, 1 - part));
}

void SamePicture::OnEnabled() { object->Get<UITexture>()->texture = as->texture; }
void SamePicture::OnDisabled() { object->Get<UITexture>()->texture = nullptr; }
