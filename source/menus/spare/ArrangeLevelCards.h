#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UiLevelCard;

/// Lays out the cards of the world map from one list.
class ArrangeLevelCards : public CachedTransformObject {
public:
    struct Card {
        std::string name;
        vec3 pos{0};
        DESCRIBE(Card, (), name, pos)
    };

    /// Puts each card in its place. One that is missing is made from the template, if there is one.
    void ArrangeCards();

private:
    UiLevelCard* FindOrMake(const std::string& name);

    Ref<UiLevelCard> cardTemplate;
    std::vector<Card> cards;
    DESCRIBE(ArrangeLevelCards, (CachedTransformObject), cardTemplate, cards, ArrangeCards)
};
