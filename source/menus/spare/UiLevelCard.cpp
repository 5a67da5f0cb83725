#include "menus/UiLevelCard.h"

#include "engine/interface/UISprite.h"

void UiLevelCard::Reset() {
    const auto find = [this](Ref<UISprite>& part, const char* name) {
        if (const Object* child = object->Child(name)) part = child->Get<UISprite>();
    };
    find(cardSprite, "Card");
    find(starSprite, "Star");
    find(shadowSprite, "zShadow");
    find(emblem, "Emblem");
}
