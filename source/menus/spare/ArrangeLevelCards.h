#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UiLevelCard;

/// Places the level cards on the world map, at the positions in the list `cards`.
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
