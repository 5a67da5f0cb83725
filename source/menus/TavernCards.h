#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UIGrid;

/// A row of cards in the tavern that the player can drag. Cards are created when they are first needed, and then
/// reused.
class TavernCards : public CachedTransformObject {
protected:
    /// Shows and returns the card at this position in the row.
    Object* CardObject(int index);
    /// Hides all cards after the first `count`, and scrolls to the beginning of the row.
    void ShowFirstCards(int count);

    Ref<UIGrid> uiGrid;
    Ref<Object> noCardsMsg;

private:
    /// Moves the end of the row behind its last card.
    void ResetMarginRight(int count);

    Ref<Object> cardTemplate;
    std::vector<Ref<Object>> cards;
    DESCRIBE(TavernCards, (CachedTransformObject), cardTemplate, uiGrid, noCardsMsg)
};
