#pragma once

#include "core/CachedTransformObject.h"
#include "core/UiMenuController.h"

class UiButtonController;

/// A panel that asks the player a question with the answers yes and no, in front of all open panels. To get the answer,
/// add a listener to `onConfirm`, which passes true for yes. All listeners are removed when the panel closes, so add
/// the listener again for each question.
class ChoicePanel : public CachedTransformObject {
public:
    inline static Event<bool> onConfirm;

    /// Either button may be null.
    Ref<UiButtonController> yesBtn, noBtn;

    void OnYesBtnClick() { Answer(/*isYes=*/true); }
    void OnNoBtnClick() { Answer(/*isYes=*/false); }
    /// Closes the question without an answer.
    void Close();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

protected:
    explicit ChoicePanel(MenuPanel::Type type) : type(type) {}
    /// Opens the panel, and darkens everything behind it.
    void Show();
    /// Shows or hides the dim screen behind the panel.
    void ShowBlackScreen(bool shouldShow);
    /// Called after an answer, before the listeners of `onConfirm`.
    virtual void OnAnswered(bool /*isYes*/) {}
    /// Deactivates the panel. Called when the closing animation has ended.
    virtual void ClosePanel();

private:
    void Answer(bool isYes);

    const MenuPanel::Type type;
    Ref<Object> container;
    bool isAnswered = true;  // false while a question waits for its answer
    DESCRIBE(ChoicePanel, (CachedTransformObject), yesBtn, noBtn, container, isAnswered, ClosePanel)
};
