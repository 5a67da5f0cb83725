#pragma once

#include "engine/data/Space.h"

class Object;

/// Moves the pictures of figures apart that would hide each other. In close combat figures stand nearer to each other
/// than they are wide, and the player must see who fights whom. The characters themselves do not move.
class FigureSpacing {
public:
    /// Called in every frame. Moves the pictures smoothly. Returns whether there is a crowd: a fight, or a picture that
    /// is still aside after one.
    static bool SpreadFigures();
    /// Returns where a character is drawn. Touches, shots and messages use this position.
    static vec3 DrawnPosition(const Object* character);
    static vec3 DrawOffset(const Object* character);
    /// Returns the position that the viewer must face, so that its picture looks at the other character's picture.
    static vec3 PointToFace(const Object* viewer, const Object* character);
};
