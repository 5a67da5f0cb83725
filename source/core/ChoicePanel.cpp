#include "core/ChoicePanel.h"

#include <utility>

#include "core/BlackScreenLoan.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "core/UiOpenCloseController.h"
#include "engine/input/Input.h"
#include "engine/interface/UIQuestion.h"

DESCRIBED_BEHAVIOUR(ChoicePanel);

void ChoicePanel::OnCreated() {
    if (yesBtn) yesBtn->onButtonClick.Add(this, &ChoicePanel::OnYesBtnClick);
    if (noBtn) noBtn->onButtonClick.Add(this, &ChoicePanel::OnNoBtnClick);
}

void ChoicePanel::OnDisabled() {
    if (isAnswered) return;
    ShowBlackScreen(false);
    onConfirm.Clear();
}

void ChoicePanel::OnFrame() {
    if (Input::BackDown() && UiMenuController::IsBottomPanel(type)) OnNoBtnClick();
}

/// Opens the question in front of all open panels, and darkens everything behind the question.
void ChoicePanel::Show() {
    isAnswered = false;
    // The dark layer behind ordinary panels stays as it is, because questions use another one.
    UiMenuController::OpenPanel(type, /*shouldOpen=*/true, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);
    object->GetOrAdd<UIQuestion>()->StartTouchDelay();  // so that a hasty second tap does not answer the question
    ShowBlackScreen(true);                              // the dark layer for questions
    container->LocalScale(vec3(0));
    UiOpenCloseController::Open(container, vec3(1));
}

/// Closes the question, and then tells the listeners of `onConfirm` what the player has answered.
void ChoicePanel::Answer(bool isYes) {
    if (isAnswered) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    // The listeners are taken out of the event, because `Close` clears it.
    Event<bool> answerListeners = std::exchange(onConfirm, {});
    Close();            // also sets `isAnswered`
    OnAnswered(isYes);  // for classes that derive from this one
    answerListeners(isYes);
}

void ChoicePanel::Close() {
    if (std::exchange(isAnswered, true)) return;
    onConfirm.Clear();
    ShowBlackScreen(false);
    UiOpenCloseController::Close(container, object, "ClosePanel");
}

void ChoicePanel::ShowBlackScreen(bool shouldShow) { BlackScreenLoan::ShowBlackScreenBehind(object, shouldShow); }

void ChoicePanel::ClosePanel() {
    UiMenuController::OpenPanel(type, /*shouldOpen=*/false, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);
}
