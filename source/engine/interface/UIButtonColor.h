#pragma once

#include <optional>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/Touchable.h"
#include "engine/scene/Behaviour.h"

class UIWidget;

/// Tints a widget while its button is pressed. Also works while the game is paused.
class UIButtonColor : public Behaviour, public Touchable {
public:
    /// The object whose widget is tinted. If null, the widget of this behaviour's own object is tinted.
    Ref<Object> tweenTarget;
    /// The colour while a mouse rests on the button. Has no effect, because the game treats the mouse like a finger.
    Color hover{0.6f, 1, 0.2f, 1};
    Color pressed{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;
    DESCRIBE(UIButtonColor, (), tweenTarget, hover, pressed, duration)

    /// Returns the colour that the widget has while it is not pressed.
    Color DefaultColor() const;
    void DefaultColor(Color color) { customDefaultColor_ = color; }

    void OnDisabled() override;
    void OnPress(bool isPressed) override;

private:
    UIWidget* TargetWidget() const;
    std::optional<Color> customDefaultColor_;
    Color colorBeforePress_;
    int tweenId_ = -1;
    bool isTinted_ = false;
};
