#include "menus/UiLevelCard.h"

#include "engine/interface/UISprite.h"

/// Finds the parts of the card by the names of their objects. Only used to make a new layout of the card.
void UiLevelCard::Reset() {
    const auto findSprite = [this](Ref<UISprite>& part, const char* name) {
        if (const Object* child = object->Child(name)) part = child->Get<UISprite>();
    };
    findSprite(cardSprite, "Card");
    findSprite(starSprite, "Star");
    findSprite(shadowSprite, "zShadow");
    findSprite(emblem, "Emblem");
}
