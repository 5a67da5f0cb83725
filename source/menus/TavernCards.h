#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UIGrid;

/// A row of cards on the tavern's wall, which a finger moves. A card is made when it is first needed, and kept.
class TavernCards : public CachedTransformObject {
protected:
    Object* Card(int index);
    /// Puts the others away, and shows the beginning of the row.
    void ShowCards(int count);

    Ref<UIGrid> uiGrid;
    Ref<Object> noCardsMsg;

private:
    /// The list ends behind its last card.
    void ResetMarginRight(int count);

    Ref<Object> cardTemplate;
    std::vector<Ref<Object>> cards;
    DESCRIBE(TavernCards, (CachedTransformObject), cardTemplate, uiGrid, noCardsMsg)
};
