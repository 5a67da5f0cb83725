#pragma once

#include "engine/Engine.h"

// Behaviours that adapt a single object to the screen. Layouts follow the screen's size with anchors. These behaviours
// are for objects that need more than that.

/// The heights of small and medium phone screens, in pixels. At present, no screen counts as so small, because
/// `Screen::Height` is always at least 768.
inline constexpr int SMALL_PHONE_HEIGHT = 640, MEDIUM_PHONE_HEIGHT = 750;

/// Moves its object by the vector `way` while the screen is narrower than `narrowerThan`. Both are in units of the
/// interface: the screen is always 768 units high, and its width depends on its shape.
class NarrowScreenPos : public Behaviour {
public:
    void OnStarted() override;
    void UpdatePosition();

private:
    float narrowerThan = 0;
    vec3 way{0};
    bool isMoved = false;
    DESCRIBE(NarrowScreenPos, (), narrowerThan, way)
};
