#pragma once

#include "engine/Engine.h"

// What fits a single thing to the screen at hand. The layout itself follows every screen by its anchors; this is for
// what needs more than that.

/// Of small phones, and of those between them and tablets.
inline constexpr int SMALL_HEIGHT = 640, MIDDLE_HEIGHT = 750;

/// Stands elsewhere where the screen is too narrow for its place.
class NarrowScreenPos : public Behaviour {
public:
    void OnStarted() override;
    void Fit();

private:
    float narrowerThan = 0;  // units of the interface
    vec3 way{0};
    bool isAside = false;
    DESCRIBE(NarrowScreenPos, (), narrowerThan, way)
};
