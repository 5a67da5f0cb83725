#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "core/UiButtonController.h"

class UILabel;
class UISprite;

/// A button that knows the pictures and the words on it. It looks for them once, when they are first asked for while
/// it can be seen.
class UiKitButtonController : public UiButtonController {
public:
    /// All on the button and on its active children.
    const std::vector<Ref<UISprite>>& Sprites();
    /// The first of each, or none.
    UISprite* Sprite();
    UILabel* Label();
    /// By the name of its object; none if there is no such sprite.
    UISprite* GetSprite(std::string_view name);

    /// Shows or hides all its sprites.
    void Enable();
    void Disable();

private:
    std::optional<std::vector<Ref<UISprite>>> _sprites;
    std::optional<Ref<UISprite>> _sprite;
    std::optional<Ref<UILabel>> _label;

    DESCRIBE(UiKitButtonController, (UiButtonController), Enable, Disable)
};
