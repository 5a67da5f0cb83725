#pragma once

#include "core/UiButtonController.h"

class UISprite;

/// A button like a card: its panel changes the picture that it displays, and lights it up.
class UiButtonCustomController : public UiButtonController {
public:
    Ref<UISprite> display, highlight;
    DESCRIBE(UiButtonCustomController, (UiButtonController), display, highlight)
};
