#pragma once

#include "core/UiButtonController.h"

class UISprite;

/// A button with a picture (`display`) and a sprite that marks the button as selected (`highlight`). The panel of the
/// button sets both.
class UiButtonCustomController : public UiButtonController {
public:
    Ref<UISprite> display, highlight;
    DESCRIBE(UiButtonCustomController, (UiButtonController), display, highlight)
};
