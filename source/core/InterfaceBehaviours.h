#pragma once

#include <optional>

#include "engine/Engine.h"

class UIDraggablePanel;
class UISprite;
class UITexture;

// Small behaviours that layouts put on single objects.

/// The scroll bar beside a list. Its length and position show which part of the list is visible. If the whole list is
/// visible, the bar and the trough in which it moves are hidden.
class UIScrollBar : public Behaviour {
public:
    void OnStarted() override;

private:
    void FollowList();
    void ShowVisiblePart();

    Ref<UIDraggablePanel> list;
    Ref<UISprite> trough;
    float fullLength = 0;  // the bar's original length; if half of the list is visible, the bar is half as long
    float topY = 0;        // the bar's y in the layout, which is its highest position
    std::optional<float> lastListY;  // the list's y when the bar was last updated
    DESCRIBE(UIScrollBar, (), list, trough)
};

/// Shows the same texture as another widget. For example, copies beside a background picture fill the edges of a wide
/// screen.
class SamePicture : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UITexture> as;  // the widget whose texture is copied
    DESCRIBE(SamePicture, (), as)
};
