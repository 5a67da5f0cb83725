#pragma once

#include "core/CachedTransformObject.h"
#include "core/UiMenuController.h"

class UiButtonController;

/// A question with a yes and a no, in front of whatever is open. Whoever asks joins `onConfirm` when it has opened the
/// panel. The first answer closes it and frees the event, which all questions share; a question that goes without an
/// answer does the same.
class ChoicePanel : public CachedTransformObject {
public:
    inline static Event<bool> onConfirm;

    /// Either may be missing.
    Ref<UiButtonController> yesBtn, noBtn;

    void OnYesBtnClick() { Answer(true); }
    void OnNoBtnClick() { Answer(false); }
    /// Nobody answers it any more.
    void Close();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

protected:
    explicit ChoicePanel(MenuPanel::Type type) : type(type) {}
    void Show();
    /// Behind the panel.
    void ShowBlackScreen(bool isShow);
    /// Before whoever has asked hears of it.
    virtual void OnAnswered(bool /*isYes*/) {}
    /// The content has gone.
    virtual void ClosePanel();

private:
    void Answer(bool isYes);

    const MenuPanel::Type type;
    Ref<Object> container;
    bool isAnswered = true;  // or not asked
    DESCRIBE(ChoicePanel, (CachedTransformObject), yesBtn, noBtn, container, isAnswered, ClosePanel)
};
