#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// A button. It fires events when the player touches it. The events also call listeners that are disabled, so a
/// listener that should not be called any more must be removed.
class UiButtonController : public CachedTransformObject, public Touchable {
public:
    using OnButtonClick = Event<>;
    using OnButtonClick2 = Event<Object*>;
    using OnButtonPress = Event<bool>;

    OnButtonClick onButtonClick;
    OnButtonClick2 onButtonClick2;  // passes the button's object, for panels with many similar buttons
    OnButtonPress onButtonPress;    // true when the finger touches the button, false when it is lifted

    void OnCreated() override;
    void OnClick() override;
    void OnPress(bool isPressed) override;

    DESCRIBE(UiButtonController, (CachedTransformObject), OnClick, OnPress)
};
