#pragma once

#include "engine/data/Space.h"

class Object;

/// Draws figures beside their real positions if they would hide each other. In close combat characters stand nearer to
/// each other than their figures are wide, and the player must see who fights whom. The characters themselves do not
/// move.
class FigureSpacing {
public:
    /// Called in every frame. Moves the drawn figures apart, and back after a fight. Returns true during a fight, and
    /// until all figures are drawn at their real positions again.
    static bool SpreadFigures();
    /// Returns where a character is drawn. Touches, shots and messages use this position.
    static vec3 DrawnPosition(const Object* character);
    /// Returns the offset from the character's real position to where it is drawn.
    static vec3 DrawOffset(const Object* character);
    /// Returns the position to which the viewer must turn, so that its figure seems to look at the other character's.
    static vec3 PointToFace(const Object* viewer, const Object* character);
};
