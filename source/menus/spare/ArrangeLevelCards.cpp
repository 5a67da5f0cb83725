#include "menus/spare/ArrangeLevelCards.h"

#include "menus/UiLevelCard.h"

DESCRIBED_BEHAVIOUR(ArrangeLevelCards);

void ArrangeLevelCards::ArrangeCards() {
    for (const Card& card : cards)
        if (const UiLevelCard* levelCard = FindOrCreateCard(card.name)) levelCard->object->LocalPosition(card.pos);
}

/// Returns the card with this name. If there is none, creates it from the template. Returns null without a template.
UiLevelCard* ArrangeLevelCards::FindOrCreateCard(const std::string& name) {
    for (UiLevelCard* card : object->AllBelow<UiLevelCard>(Inactive::Include))
        if (card->object->name == name) return card;
    if (!cardTemplate) return nullptr;
    auto* newCard = cardTemplate->object->Copy(object)->Get<UiLevelCard>();
    newCard->LevelName(name);
    newCard->object->LocalScale(vec3(1));
    return newCard;
}
