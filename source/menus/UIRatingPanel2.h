#pragma once

#include "core/Singleton.h"

class UIPanel;
class UiButtonController;

/// A panel over the world map that asks the player to rate the game. It can open after a win in one of the last three
/// levels. After some earlier levels, the panel `UiRatingPanel` asks instead.
class UIRatingPanel2 : public Singleton<UIRatingPanel2> {
public:
    Event<> onPanelClose;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence Open_c();
    void OnRateBtn();
    void OnCloseBtn();
    void HidePanel();

    Ref<Object> container;
    Ref<UiButtonController> rateBtn, closeBtn;
    Ref<UIPanel> _panel;  // draws the images of this panel; disabled until they are loaded
    bool closing = false;
    DESCRIBE(UIRatingPanel2, (CachedTransformObject), container, rateBtn, closeBtn, closing, HidePanel)
};
