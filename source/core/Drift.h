#pragma once

#include "engine/Engine.h"

class UIWidget;

/// Moves a widget again and again from its position in the layout along `way`, for example clouds, smoke, or cards that
/// rise from a book. If `way` is 0, the widget only fades in and out, like a star.
class Drift : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 10;      // duration of a cycle
    float phase = 0;         // where in the cycle it starts, from 0 to 1
    vec3 way{0};             // distance from the start to the end of the cycle, in units
    float from = 1, to = 1;  // factors for its size at the start and at the end of the cycle
    float fade = 0;          // duration of the fade-in and of the fade-out, each as a fraction of the cycle
    DESCRIBE(Drift, (), seconds, phase, way, from, to, fade)

    Ref<UIWidget> widget;
    vec3 authoredPosition{0}, authoredScale{1};
    float authoredAlpha = 1;
};
