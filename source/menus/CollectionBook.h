#pragma once

#include "menus/MapScreen.h"

class UiButtonController;

/// A book of the collection. It opens from the shelf of the books, and leads back there or out to the world map.
class CollectionBook : public MapScreen {
protected:
    explicit CollectionBook(MenuPanel::Type type) : MapScreen(type, {}) {}
    void OpenBook();
    void ListenToWaysOut(UiButtonController* back, UiButtonController* exit);

private:
    void OnBackKey() override { OnBackBtnClick(); }
    void OnBackBtnClick() { Close("Back", false); }
    void OnExitBtnClick() { Leave(); }
    void Back();
    DESCRIBE(CollectionBook, (MapScreen), Back)
};
