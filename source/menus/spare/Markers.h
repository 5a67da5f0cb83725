#pragma once

#include "engine/Engine.h"

class UiButtonController;

// Marks that a layout of the menus may leave on an object. They do nothing themselves.

/// A question about deleting with a yes of its own. The saved games borrow that of the title screen instead.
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
