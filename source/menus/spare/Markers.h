#pragma once

#include "engine/Engine.h"

class UiButtonController;

// Markers that menu layouts can put on objects. They do nothing themselves.

/// A panel that asks whether to delete a saved game. Its buttons do nothing yet. The game uses the confirmation panel
/// of the title screen instead.
class ConfirmDelPanel : public Behaviour {
public:
    void OnStarted() override;

private:
    void OnYesClick() {}

    Ref<UiButtonController> yesButton, noButton;
    DESCRIBE(ConfirmDelPanel, (), yesButton, noButton)
};

class BookCreditPanel : public Behaviour {
    DESCRIBE(BookCreditPanel, ())
};
class UiMenuComponentController : public Behaviour {
    DESCRIBE(UiMenuComponentController, ())
};
class UiUpgradeInfoController : public Behaviour {
    DESCRIBE(UiUpgradeInfoController, ())
};
