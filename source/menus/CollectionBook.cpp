#include "menus/CollectionBook.h"

#include "core/UiButtonController.h"
#include "core/UiOpenCloseController.h"
#include "menus/UiMainCollectionController.h"

DESCRIBED_BEHAVIOUR(CollectionBook);

namespace {
constexpr vec3 BOOK_OPENS_FROM{0.9f};
}

void CollectionBook::OpenBook() {
    UiMenuController::OpenPanel(type, true, true);
    UiOpenCloseController::Open(uiContainer, BOOK_OPENS_FROM, vec3(1), UiOpenCloseController::defaultTweenTime,
                                TweenType::easeOutBack, 0);
}

void CollectionBook::ListenToWaysOut(UiButtonController* back, UiButtonController* exit) {
    back->onButtonClick.Add(this, &CollectionBook::OnBackBtnClick);
    exit->onButtonClick.Add(this, &CollectionBook::OnExitBtnClick);
}

void CollectionBook::Back() {
    UiMenuController::OpenPanel(type, false, false, false);
    UiMainCollectionController::Open();
}
