#pragma once

#include "core/Singleton.h"

class UIPanel;
class UiButtonController;

/// The panel that asks for a rating after the story has been won. It opens together with its menu panel.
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
    Ref<UIPanel> _panel;  // the panel on `container`; disabled until the atlases are loaded
    bool closing = false;
    DESCRIBE(UIRatingPanel2, (CachedTransformObject), container, rateBtn, closeBtn, closing, HidePanel)
};
