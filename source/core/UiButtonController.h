#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// A button that fires events when the player touches it. Disabled listeners are called, too. To prevent this, remove
/// them from the event.
class UiButtonController : public CachedTransformObject, public Touchable {
public:
    using OnButtonClick = Event<>;
    using OnButtonClick2 = Event<Object*>;
    using OnButtonPress = Event<bool>;

    OnButtonClick onButtonClick;
    OnButtonClick2 onButtonClick2;  // like `onButtonClick`, but tells the listener which button was clicked
    OnButtonPress onButtonPress;    // true when the finger touches the button, false when it is lifted

    void OnCreated() override;
    void OnClick() override;
    void OnPress(bool isPressed) override;

    DESCRIBE(UiButtonController, (CachedTransformObject), OnClick, OnPress)
};
