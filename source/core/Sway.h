#pragma once

#include "engine/Engine.h"

/// Moves, turns or enlarges its object gently around its position in the layout, for example a tree, a lantern on its
/// rope, or a button that the player should notice. Code that wants to move such an object has to move its parent.
class Sway : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    float seconds = 14;  // duration of the whole movement to one side, to the other side and back
    float phase = 0;     // shifts the movement in time: 0.5 means that the object is half a movement ahead
    vec3 way{0};         // how far the object moves from its position in the layout to either side
    float turn = 0;      // how far the object turns to either side, in degrees
    vec3 swell{0};       // how much larger the object becomes: 0.1 means by 10 percent
    DESCRIBE(Sway, (), seconds, phase, way, turn, swell)

    vec3 authoredPosition{0}, authoredScale{1}, authoredAngles{0};  // position, size and rotation in the layout
};
