#pragma once

#include "engine/data/Describe.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Behaviour.h"

/// Keeps its object at a side of the screen, whatever the screen's shape and the position of its parents. The object's
/// z does not change.
class UIAnchor : public Behaviour {
public:
    UISide side = UISide::Center;
    vec2 pixelOffset{0};     // to the right and up; not in screen pixels, but in units of the interface
    vec2 relativeOffset{0};  // in fractions of the screen's width and height
    /// Sets only the horizontal position. The vertical one follows the parents, as in a panel that slides away.
    bool acrossOnly = false;
    DESCRIBE(UIAnchor, (), side, pixelOffset, relativeOffset, acrossOnly)

    void UpdatePosition();

    void OnEnabled() override;
    void OnDisabled() override;
};
