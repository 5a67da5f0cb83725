/*
 * Opens a book with a slight scale-up and wires its two ways out, of which the back button returns
 * to the collection.
 */
#include "menus/CollectionBook.h"

#include "core/UiButtonController.h"
#include "core/UiOpenCloseController.h"
#include "menus/UiMainCollectionController.h"

DESCRIBED_BEHAVIOUR(CollectionBook);

namespace {
constexpr vec3 BOOK_START_SCALE{0.9f};
}

void CollectionBook::OpenBook() {
    UiMenuController::OpenPanel(type, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    UiOpenCloseController::Open(uiContainer, BOOK_START_SCALE, vec3(1), UiOpenCloseController::defaultTweenTime,
                                TweenType::easeOutBack, 0);
}

void CollectionBook::ListenToExitButtons(UiButtonController* backButton, UiButtonController* exitButton) {
    backButton->onButtonClick.Add(this, &CollectionBook::OnBackBtnClick);
    exitButton->onButtonClick.Add(this, &CollectionBook::OnExitBtnClick);
}

// `OnBackBtnClick` passes this method to `Close` by name, so renaming it means changing that
// string and the `DESCRIBE` list too.
void CollectionBook::Back() {
    UiMenuController::OpenPanel(type, /*shouldOpen=*/false, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);
    UiMainCollectionController::Open();
}
