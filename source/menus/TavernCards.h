#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UIGrid;

/// A row of cards in the tavern, which the player can drag sideways. The cards are created when they are first needed,
/// and then reused.
class TavernCards : public CachedTransformObject {
protected:
    /// Shows the card at this position in the row and returns its object. Creates missing cards first.
    Object* CardObject(int index);
    /// Hides all cards after the first `count`, and scrolls to the beginning of the row.
    void ShowFirstCards(int count);

    Ref<UIGrid> uiGrid;
    Ref<Object> noCardsMsg;

private:
    /// Makes the row end after its first `count` cards. The player cannot scroll further.
    void ResetMarginRight(int count);

    Ref<Object> cardTemplate;
    std::vector<Ref<Object>> cards;
    DESCRIBE(TavernCards, (CachedTransformObject), cardTemplate, uiGrid, noCardsMsg)
};
