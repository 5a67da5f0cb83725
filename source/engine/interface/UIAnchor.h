#pragma once

#include "engine/data/Describe.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Behaviour.h"

/// Keeps its object at a side of the screen, whatever the screen's shape and wherever its parents go. Its z stays as it
/// is.
class UIAnchor : public Behaviour {
public:
    UISide side = UISide::Center;
    vec2 pixelOffset{0};     // units, to the right and up
    vec2 relativeOffset{0};  // parts of the screen's width and height
    /// Keeps to the left or right side only: up and down it goes where its parents go, as in a panel that slides away.
    bool acrossOnly = false;
    DESCRIBE(UIAnchor, (), side, pixelOffset, relativeOffset, acrossOnly)

    void Place();

    void OnEnabled() override;
    void OnDisabled() override;
};
