#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// Something that can be pressed: a picture with a collider. Whoever wants to know adds a handler when it is enabled
/// and takes it away when it is disabled, so a hidden panel never reacts.
class UiButtonController : public CachedTransformObject, public Touchable {
public:
    using OnButtonClick = Event<>;
    using OnButtonClick2 = Event<Object*>;
    using OnButtonPress = Event<bool>;

    OnButtonClick onButtonClick;
    OnButtonClick2 onButtonClick2;  // with the button's object, for panels with many alike
    OnButtonPress onButtonPress;    // true when the finger comes down, false when it is lifted

    void OnCreated() override;
    void OnClick() override;
    void OnPress(bool isPressed) override;

    DESCRIBE(UiButtonController, (CachedTransformObject), OnClick, OnPress)
};
