/*
 * Of these four behaviours only the confirmation panel runs code: once started, it hooks up its
 * yes button.
 */
#include "menus/spare/Markers.h"

#include "core/UiButtonController.h"

DESCRIBED_BEHAVIOUR(ConfirmDelPanel);
DESCRIBED_BEHAVIOUR(BookCreditPanel);
DESCRIBED_BEHAVIOUR(UiMenuComponentController);
DESCRIBED_BEHAVIOUR(UiUpgradeInfoController);

void ConfirmDelPanel::OnStarted() {
    if (yesButton) yesButton->onButtonClick.Add(this, &ConfirmDelPanel::OnYesClick);
}
