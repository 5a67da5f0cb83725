#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// A button: an image with a collider. A panel adds its listeners to its buttons once, when the panel is created. They
/// may stay while the panel is hidden, because hidden buttons cannot be pressed. If a listener is disabled while the
/// button can still be pressed, the listener has to remove itself.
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
