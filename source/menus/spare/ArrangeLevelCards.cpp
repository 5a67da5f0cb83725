#include "menus/spare/ArrangeLevelCards.h"

#include "menus/UiLevelCard.h"

DESCRIBED_BEHAVIOUR(ArrangeLevelCards);

void ArrangeLevelCards::ArrangeCards() {
    for (const Card& card : cards)
        if (const UiLevelCard* there = FindOrMake(card.name)) there->object->LocalPosition(card.pos);
}

UiLevelCard* ArrangeLevelCards::FindOrMake(const std::string& name) {
    for (UiLevelCard* card : object->AllBelow<UiLevelCard>(Inactive::Include))
        if (card->object->name == name) return card;
    if (!cardTemplate) return nullptr;
    auto* made = cardTemplate->object->Copy(object)->Get<UiLevelCard>();
    made->LevelName(name);
    made->object->LocalScale(vec3(1));
    return made;
}
