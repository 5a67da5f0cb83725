#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// Something that can be pressed: a picture with a collider. Its panel joins its events once, when it is created:
/// nobody can press a button of a hidden panel. Only who is switched off while the button stays, like a card of the
/// summoner's book, leaves them meanwhile.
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
