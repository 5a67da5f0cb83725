#pragma once

#include "engine/data/Describe.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Behaviour.h"

/// Keeps its object at a side, a corner or the middle of the screen, even if the screen changes its shape or the
/// object's parents move. The object's z does not change.
class UIAnchor : public Behaviour {
public:
    UISide side = UISide::Center;
    /// How far the object is moved from `side`, to the right and up. Despite the name, this is not in pixels, but in
    /// units of the interface (see `UIRoot`).
    vec2 pixelOffset{0};
    /// Moves the object further, by fractions of the screen's width and height.
    vec2 relativeOffset{0};
    /// If true, only the horizontal position is set. The object then still moves up and down with its parents, for
    /// example when their panel slides away.
    bool acrossOnly = false;
    DESCRIBE(UIAnchor, (), side, pixelOffset, relativeOffset, acrossOnly)

    void UpdatePosition();

    void OnEnabled() override;
    void OnDisabled() override;
};
