#pragma once

#include "core/UiButtonController.h"

class UISprite;

/// A button with a picture and a highlight, which the code of its panel changes.
class UiButtonCustomController : public UiButtonController {
public:
    Ref<UISprite> display, highlight;
    DESCRIBE(UiButtonCustomController, (UiButtonController), display, highlight)
};
