#pragma once

#include "core/UiButtonController.h"

class UISprite;

/// A button such as a card. Its panel sets the image in `display` and switches the highlight.
class UiButtonCustomController : public UiButtonController {
public:
    Ref<UISprite> display, highlight;
    DESCRIBE(UiButtonCustomController, (UiButtonController), display, highlight)
};
