#pragma once

#include "engine/Engine.h"

class UIWidget;

/// Carries a widget from the place that the layout gives it along a way, over and over: clouds, smoke, cards that rise
/// from a book. Without a way it comes and goes where it is, like a star.
class Drift : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 10;
    float phase = 0;         // parts of that time by which it is ahead of the others
    vec3 way{0};             // units
    float from = 1, to = 1;  // its size at both ends, in parts of its own
    float fade = 0;          // for which part of the time it appears, and then disappears
    DESCRIBE(Drift, (), seconds, phase, way, from, to, fade)

    Ref<UIWidget> widget;
    vec3 place{0}, size{1};
    float alpha = 1;
};
