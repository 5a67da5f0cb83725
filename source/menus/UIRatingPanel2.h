#pragma once

#include "core/Singleton.h"

class UIPanel;
class UiButtonController;

/// The second panel that asks for a rating. `UiRatingPanel` asks during the story, this one after one of the special
/// levels that follow the story. It opens over the world map as soon as its object is activated.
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
