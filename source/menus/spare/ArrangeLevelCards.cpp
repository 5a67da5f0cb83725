#include "menus/spare/ArrangeLevelCards.h"

#include "menus/UiLevelCard.h"

DESCRIBED_BEHAVIOUR(ArrangeLevelCards);

void ArrangeLevelCards::ArrangeCards() {
    for (const Card& card : cards)
        if (Object* there = FindOrMake(card.name)) there->LocalPosition(card.pos);
}

Object* ArrangeLevelCards::FindOrMake(const std::string& name) {
    for (const UiLevelCard* card : object->AllBelow<UiLevelCard>(Inactive::Include))
        if (card->object->name == name) return card->object;
    if (!cardTemplate) return nullptr;
    Object* made = cardTemplate->Copy(object);
    made->name = name;
    made->LocalScale(vec3(1));
    return made;
}
