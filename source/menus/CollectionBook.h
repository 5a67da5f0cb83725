#pragma once

#include "menus/MapScreen.h"

class UiButtonController;

/// The base of the books of the collection. A book opens from the collection screen, and leads back there or to the
/// world map.
class CollectionBook : public MapScreen {
protected:
    explicit CollectionBook(MenuPanel::Type type) : MapScreen(type, {}) {}
    void OpenBook();
    void ListenToExitButtons(UiButtonController* backButton, UiButtonController* exitButton);

private:
    void OnBackKey() override { OnBackBtnClick(); }
    void OnBackBtnClick() { Close("Back", /*fadeOutDimScreen=*/false); }
    void OnExitBtnClick() { Leave(); }
    void Back();
    DESCRIBE(CollectionBook, (MapScreen), Back)
};
