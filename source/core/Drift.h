#pragma once

#include "engine/Engine.h"

class UIWidget;

/// Moves a widget again and again from its position in the layout along `way`, for example clouds, smoke, or cards that
/// rise from a book. If `way` is 0, the widget stays in place, and only its size and its transparency change.
class Drift : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 10;  // duration of a cycle
    float phase = 0;     // with 0.5, the widget is half a cycle ahead of a widget with 0
    vec3 way{0};         // how far the widget moves in a cycle, in units of the layout
    float from = 1;      // factor for the widget's size at the start of a cycle
    float to = 1;        // factor for the widget's size at the end of a cycle
    float fade = 0;      // duration of the fade-in and of the fade-out, each as a fraction of the cycle
    DESCRIBE(Drift, (), seconds, phase, way, from, to, fade)

    Ref<UIWidget> widget;
    vec3 authoredPosition{0}, authoredScale{1};
    float authoredAlpha = 1;
};
