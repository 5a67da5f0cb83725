#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"

/// Makes its widget as large as the screen, or a part of it, whatever the screen's shape.
class UIStretch : public Behaviour {
public:
    vec2 part{1, 1};  // fractions of the screen's width and height
    DESCRIBE(UIStretch, (), part)

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void UpdateSize();
};
