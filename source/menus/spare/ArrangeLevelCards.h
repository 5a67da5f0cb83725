#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UiLevelCard;

/// Arranges the cards on the world map. Each card stands for a level. The list `cards` contains the names of the levels
/// and the positions of their cards.
class ArrangeLevelCards : public CachedTransformObject {
public:
    struct Card {
        std::string name;
        vec3 pos{0};
        DESCRIBE(Card, (), name, pos)
    };

    /// Moves each card of the list to its position. Creates missing cards from `cardTemplate`, unless it is null.
    void ArrangeCards();

private:
    UiLevelCard* FindOrCreateCard(const std::string& name);

    Ref<UiLevelCard> cardTemplate;
    std::vector<Card> cards;
    DESCRIBE(ArrangeLevelCards, (CachedTransformObject), cardTemplate, cards, ArrangeCards)
};
