#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UiLevelCard;

/// Moves the cards of the world map to the positions in a list.
class ArrangeLevelCards : public CachedTransformObject {
public:
    struct Card {
        std::string name;
        vec3 pos{0};
        DESCRIBE(Card, (), name, pos)
    };

    /// Moves each card to its position. Missing cards are created from the template, if there is one.
    void ArrangeCards();

private:
    UiLevelCard* FindOrCreateCard(const std::string& name);

    Ref<UiLevelCard> cardTemplate;
    std::vector<Card> cards;
    DESCRIBE(ArrangeLevelCards, (CachedTransformObject), cardTemplate, cards, ArrangeCards)
};
