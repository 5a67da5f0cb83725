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
    fullLength = object->LocalScale().y;
    topY = object->LocalPosition().y;
    Screen::onDraw.Add(this, &UIScrollBar::FollowList);  // by then, the list has its final position for this frame
}

void UIScrollBar::FollowList() {
    const float listY = list->object->LocalPosition().y;
    if (!IsOn() || lastListY == listY) return;
    lastListY = listY;
    ShowVisiblePart();
}

/// Gives the scroll bar a length and a position that show which part of the list is visible. Hides the bar and its
/// trough if the whole list is visible.
void UIScrollBar::ShowVisiblePart() {
    const UIPanel* panel = list->object->Get<UIPanel>();
    const Rect listBounds = list->ContentBounds(), visibleArea = panel->clipRange;
    const float fadedEdge = panel->softness.y;  // the list fades out at the upper and at the lower edge
    const float visibleShare = std::min(1.0f, (visibleArea.height - 2 * fadedEdge) / listBounds.height);
    const bool isBarNeeded = visibleShare < 1;
    object->Get<UISprite>()->Enabled(isBarNeeded);
    if (trough) trough->Enabled(isBarNeeded);
    // y points up, so the upper end of an area is at `y + height`.
    const float listTop = listBounds.y + listBounds.height;
    const float visibleTop = visibleArea.y + visibleArea.height - fadedEdge;
    const float scrolledShare = (listTop - visibleTop) / listBounds.height;  // the share above the visible part
    const float barLength = fullLength * visibleShare;
    Helper::rescaleY(object, barLength);  // the scale of a widget is its size
    // The player can drag the list beyond its ends, but the bar stays in its trough.
    const float distanceFromTop = fullLength * std::clamp(scrolledShare, 0.0f, 1 - visibleShare);
    Helper::reposLocalY(object, topY - distanceFromTop);
}

void SamePicture::OnEnabled() { object->Get<UITexture>()->texture = as->texture; }
void SamePicture::OnDisabled() { object->Get<UITexture>()->texture = nullptr; }
