#include "menus/AchievementCard.h"

#include "core/UiButtonController.h"
#include "engine/interface/UISprite.h"

/// Finds the parts of the card by the names of their objects. Only used to make a new layout of the card.
void AchievementCard::Reset() {
    id = object->name.substr(0, 2);  // "07" if the name is "07 Traps"
    buttonCtrl = object->GetOrAdd<UiButtonController>();
    // Stores the sprite of a child in `part`, and returns it. Null if there is no such child.
    const auto findSprite = [this](Ref<UISprite>& part, const char* name) {
        const Object* child = object->Child(name);
        part = child ? child->Get<UISprite>() : nullptr;
        return part.Get();
    };
    // The highlight lies behind the background. Only the edge of the highlight is visible, around the card.
    if (UISprite* sprite = findSprite(background, "0 Background")) sprite->Depth(1);
    if (UISprite* sprite = findSprite(highlight, "1 Highlight")) sprite->Depth(0);
    findSprite(icon, "2 Achievement Icon");
    findSprite(darkenSprite, "3 Darken Sprite");
    findSprite(sealedLabel, "4 Sealed Label");
    if (UISprite* sprite = findSprite(sealedGlow, "5 Sealed Glow")) {
        sprite->spriteName = "label_sealed_small_glow";
        sprite->Depth(5);
    }
}
