#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "core/UiButtonController.h"

class UILabel;
class UISprite;

/// A button that gives access to its sprites and its label. Call these functions for the first time while the button is
/// active, because they find nothing in an inactive button. Later calls also work while the button is inactive.
class UiKitButtonController : public UiButtonController {
public:
    /// Returns all sprites on the button and on its active children. Returns an empty list until the button has been
    /// active.
    const std::vector<Ref<UISprite>>& Sprites();
    /// Returns the first sprite, or null.
    UISprite* Sprite();
    /// Returns the first label, or null.
    UILabel* Label();
    /// Finds a sprite by the name of its object. Returns null if there is none.
    UISprite* GetSprite(std::string_view name);

    /// Enables all sprites of the button. `Disable` disables them.
    void Enable();
    void Disable();

private:
    std::optional<std::vector<Ref<UISprite>>> _sprites;
    std::optional<Ref<UISprite>> _sprite;
    std::optional<Ref<UILabel>> _label;

    DESCRIBE(UiKitButtonController, (UiButtonController), Enable, Disable)
};
