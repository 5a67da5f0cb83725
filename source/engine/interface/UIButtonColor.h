#pragma once

#include <optional>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/Touchable.h"
#include "engine/scene/Behaviour.h"

class UIWidget;

/// Tints a widget while its button is pressed, also in a paused game.
class UIButtonColor : public Behaviour, public Touchable {
public:
    /// Whose widget is tinted; this object's if none is set.
    Ref<Object> tweenTarget;
    /// For a mouse that rests on it. Fingers do not hover, and here the mouse is a finger.
    Color hover{0.6f, 1, 0.2f, 1};
    Color pressed{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;
    DESCRIBE(UIButtonColor, (), tweenTarget, hover, pressed, duration)

    /// What the widget goes back to: the colour that it had, unless another was set here.
    Color DefaultColor() const;
    void DefaultColor(Color color) { default_ = color; }

    void OnDisabled() override;
    void OnPress(bool isPressed) override;

private:
    UIWidget* Widget() const;
    std::optional<Color> default_;
    Color before_;
    int tween_ = -1;
    bool tinted_ = false;
};
