#pragma once

#include "core/Singleton.h"

class UIPanel;
class UiButtonController;

/// The panel that asks the player to rate the game after he has won one of the three levels that follow the story.
/// During the story, `UiRatingPanel` asks. This panel opens over the world map as soon as its object is activated.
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
