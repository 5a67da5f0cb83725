#pragma once

#include <vector>

#include "engine/Engine.h"

class UIButtonColor;

/// Tints all white widgets of a button while it is pressed. Widgets of another colour keep theirs.
class BatchUIButtonColor : public Behaviour {
public:
    /// The object whose widgets are tinted. If it is null, this behaviour tints the widgets of its own object.
    Ref<Object> tweenTarget;
    Color hover{0.6f, 1, 0.2f, 1};
    Color pressed{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;
    DESCRIBE(BatchUIButtonColor, (), tweenTarget, hover, pressed, duration)

    // ---- these do nothing before `OnStarted`
    /// Sets the colour of the widgets while the button is not pressed.
    void SetDefaultColor(Color color);
    void SetDefaultColorAlpha(float alpha);
    void EnableAllBatches(bool isEnabled);

    void OnStarted() override;

private:
    std::vector<Ref<UIButtonColor>> batches;  // the behaviours that tint the white widgets, one for each widget
};
