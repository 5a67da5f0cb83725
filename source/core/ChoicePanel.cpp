#include "core/ChoicePanel.h"

#include "core/MainController.h"
#include "core/UiButtonController.h"

DESCRIBED_BEHAVIOUR(ChoicePanel);

Event<bool> ChoicePanel::onConfirm;

void ChoicePanel::OnEnabled() {
    if (yesBtn) yesBtn->onButtonClick.Add(this, &ChoicePanel::OnYesBtnClick);
    if (noBtn) noBtn->onButtonClick.Add(this, &ChoicePanel::OnNoBtnClick);
}

void ChoicePanel::OnDisabled() {
    if (yesBtn) yesBtn->onButtonClick.Remove(this, &ChoicePanel::OnYesBtnClick);
    if (noBtn) noBtn->onButtonClick.Remove(this, &ChoicePanel::OnNoBtnClick);
}

void ChoicePanel::OnYesBtnClick() {
    onConfirm(true);
    MainController::GenericTapSFX(0);
}

void ChoicePanel::OnNoBtnClick() {
    onConfirm(false);
    MainController::GenericTapSFX(0);
}
