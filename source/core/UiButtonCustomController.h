#pragma once

#include "core/UiButtonController.h"

class UISprite;

/// A button with a picture and a highlight. The panel that contains the button sets both.
class UiButtonCustomController : public UiButtonController {
public:
    Ref<UISprite> display, highlight;
    DESCRIBE(UiButtonCustomController, (UiButtonController), display, highlight)
};
