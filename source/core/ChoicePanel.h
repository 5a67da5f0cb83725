#pragma once

#include "core/CachedTransformObject.h"

class UiButtonController;

/// A question with a yes and a no. Whoever asks listens to `onConfirm` just before it opens the panel, and leaves in
/// its handler: all questions share the one event.
class ChoicePanel : public CachedTransformObject {
public:
    static Event<bool> onConfirm;

    /// Either may be missing.
    Ref<UiButtonController> yesBtn, noBtn;
    DESCRIBE(ChoicePanel, (CachedTransformObject), yesBtn, noBtn)

    virtual void OnYesBtnClick();
    virtual void OnNoBtnClick();

    void OnEnabled() override;
    void OnDisabled() override;
};
