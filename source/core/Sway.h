#pragma once

#include "engine/Engine.h"

/// Moves its object gently to and fro about the place that the layout gives it, for as long as it is shown: paper
/// trees, a lantern on its rope, a chest that breathes, a button that wants to be pressed.
/// Whoever else wants to move the object moves a parent of it.
class Sway : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 14;  // to one side, to the other, and back
    float phase = 0;     // parts of that time by which it is ahead of the others
    vec3 way{0};         // units to the farther side
    float turn = 0;      // degrees to either side
    vec3 swell{0};       // how much larger it becomes, in parts of its size; it never shrinks
    DESCRIBE(Sway, (), seconds, phase, way, turn, swell)

    vec3 place{0}, size{1}, angles{0};  // at rest
};
