#pragma once

#include "engine/Engine.h"

/// Moves, turns or enlarges its object gently around its position in the layout, for example a tree, a lantern on its
/// rope, or a button that the player should notice. Code that wants to move such an object has to move its parent.
class Sway : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 14;  // for a whole cycle: to one side, to the other, and back
    float phase = 0;     // how far the object is ahead of one with the phase 0, as a fraction of the cycle
    vec3 way{0};         // how far the object moves to either side, in the same units as its position
    float turn = 0;      // how far the object turns to either side, in degrees
    vec3 swell{0};       // how much the object grows, as a fraction of its size; it never becomes smaller
    DESCRIBE(Sway, (), seconds, phase, way, turn, swell)

    vec3 authoredPosition{0}, authoredScale{1}, authoredAngles{0};  // position, size and rotation in the layout
};
