#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"

/// Makes the widget on its object as large as the screen, or as a part of the screen.
class UIStretch : public Behaviour {
public:
    vec2 part{1, 1};  // the widget's size, in fractions of the screen's width and height
    DESCRIBE(UIStretch, (), part)

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void UpdateSize();
};
