#pragma once

#include "engine/Engine.h"
#include "records/PlayerClassType.h"

class UISprite;
class UiGameComponentController;

/// A button that summons a unit of one class, with the button's parts.
struct SummonButton {
    PlayerClassType assignedClass{};
    Ref<Object> buttonGo;
    Ref<UISprite> cardSprite, flashSprite, selectedSprite;
    Ref<Behaviour> scaleComponent;  // enlarges the button while it is pressed
    Ref<UiGameComponentController> mainComponent;
    DESCRIBE(SummonButton, (), assignedClass, buttonGo, cardSprite, flashSprite, selectedSprite, scaleComponent,
             mainComponent)
};
