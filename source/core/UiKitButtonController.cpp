#include "core/UiKitButtonController.h"

#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(UiKitButtonController);

/// Returns all sprites of the button. Searches for them only once. In an inactive button the search would find nothing,
/// so the list is empty until the button is active.
const std::vector<Ref<UISprite>>& UiKitButtonController::Sprites() {
    static const std::vector<Ref<UISprite>> none;
    if (!_sprites && object->ActiveWithParents()) {
        const std::vector<UISprite*> found = object->AllBelow<UISprite>();
        _sprites.emplace(found.begin(), found.end());
    }
    return _sprites ? *_sprites : none;
}

UISprite* UiKitButtonController::Sprite() {
    if (!_sprite && object->ActiveWithParents()) _sprite = object->GetBelow<UISprite>();
    return _sprite ? _sprite->Get() : nullptr;
}

UILabel* UiKitButtonController::Label() {
    if (!_label && object->ActiveWithParents()) _label = object->GetBelow<UILabel>();
    return _label ? _label->Get() : nullptr;
}

UISprite* UiKitButtonController::GetSprite(std::string_view name) {
    for (UISprite* sprite : Sprites())
        if (sprite && sprite->object->name == name) return sprite;
    return nullptr;
}

void UiKitButtonController::Enable() {
    for (UISprite* sprite : Sprites())
        if (sprite) sprite->Enabled(true);
}
void UiKitButtonController::Disable() {
    for (UISprite* sprite : Sprites())
        if (sprite) sprite->Enabled(false);
}
