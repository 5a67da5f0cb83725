#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// A button: an image that reacts to touches. Other objects add listeners to its events. Listeners can stay while the
/// button is hidden, because it cannot be pressed then. A listener that is disabled while the button can still be
/// pressed must remove itself.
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
