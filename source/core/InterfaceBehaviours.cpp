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

/// Gives the scroll bar a length and a position that show which part of the list is visible. Example: if the upper half
/// of the list is visible, the bar fills the upper half of its trough. If the whole list is visible, hides the bar and
/// the trough.
void UIScrollBar::ShowVisiblePart() {
    const UIPanel* panel = list->object->Get<UIPanel>();
    const Rect listBounds = list->ContentBounds(), panelArea = panel->clipRange;
    // The list fades out at the upper and at the lower edge of the panel. These edges do not count as visible.
    const float fadedEdge = panel->softness.y;
    const float visibleHeight = panelArea.height - 2 * fadedEdge;
    const float visibleShare = std::min(1.0f, visibleHeight / listBounds.height);
    const bool isBarNeeded = visibleShare < 1;
    object->Get<UISprite>()->Enabled(isBarNeeded);
    if (trough) trough->Enabled(isBarNeeded);

    // Set the length of the bar.
    const float barLength = fullLength * visibleShare;
    Helper::rescaleY(object, barLength);  // the scale of a widget is its size

    // Set the position of the bar. y points up, so the upper end of an area is at `y + height`.
    const float listTop = listBounds.y + listBounds.height;
    const float visibleTop = panelArea.y + panelArea.height - fadedEdge;
    const float shareAbove = (listTop - visibleTop) / listBounds.height;  // of the list, above its visible part
    const float maxShareAbove = 1 - visibleShare;                         // at the end of the list
    // The player can drag the list beyond its ends, but the bar stays in its trough.
    const float distanceFromTop = fullLength * std::clamp(shareAbove, 0.0f, maxShareAbove);
    Helper::reposLocalY(object, topY - distanceFromTop);
}

void SamePicture::OnEnabled() { object->Get<UITexture>()->texture = as->texture; }
void SamePicture::OnDisabled() { object->Get<UITexture>()->texture = nullptr; }
