#include "menus/AchievementCard.h"

#include "core/UiButtonController.h"
#include "engine/interface/UISprite.h"

void AchievementCard::Reset() {
    id = object->name.substr(0, 2);
    buttonCtrl = object->GetOrAdd<UiButtonController>();
    const auto find = [this](Ref<UISprite>& part, const char* name) {
        const Object* child = object->Child(name);
        part = child ? child->Get<UISprite>() : nullptr;
        return part.Get();
    };
    if (UISprite* sprite = find(background, "0 Background")) sprite->Depth(1);
    if (UISprite* sprite = find(highlight, "1 Highlight")) sprite->Depth(0);
    find(icon, "2 Achievement Icon");
    find(darkenSprite, "3 Darken Sprite");
    find(sealedLabel, "4 Sealed Label");
    if (UISprite* sprite = find(sealedGlow, "5 Sealed Glow")) {
        sprite->spriteName = "label_sealed_small_glow";
        sprite->Depth(5);
    }
}
