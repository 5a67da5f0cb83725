#pragma once

#include "menus/MapScreen.h"

class UiButtonController;

/// The base class of the collection's books, which show units, enemies and tips. A book opens from the collection
/// screen. Its back button returns there, and its exit button returns to the world map.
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
