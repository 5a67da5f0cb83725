#pragma once

#include "engine/data/Space.h"

class Object;

/// Moves the pictures of figures apart that would hide each other. In close combat figures stand nearer to each other
/// than they are wide, and the player must see who fights whom. The characters themselves do not move.
class ElbowRoom {
public:
    /// Called in every frame. Moves the pictures smoothly. Returns whether there is a crowd: a fight, or a picture that
    /// is still aside after one.
    static bool Make();
    /// Returns where a character is drawn. Touches, shots and messages use this position.
    static vec3 SeenAt(const Object* character);
    static vec3 Aside(const Object* character);
    /// Returns the position that the viewer must face, so that its picture looks at the other character's picture.
    static vec3 SeenFrom(const Object* viewer, const Object* character);
};
