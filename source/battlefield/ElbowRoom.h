#pragma once

#include "engine/data/Space.h"

class Object;

/// Figures that fight hand to hand stand closer than they are wide. So that one sees who fights whom, those that would
/// hide each other are drawn further apart, each a little away from the others. Only the pictures move:
/// on the way there, or with some steps of their own.
class ElbowRoom {
public:
    /// In every frame: they make room softly.
    static void Make();
    /// Where one sees a character: that is the one that a finger means, and where shots and messages go.
    static vec3 SeenAt(const Object* character);
    static vec3 Aside(const Object* character);
    /// Where one must look to face the other, though neither is drawn where it stands.
    static vec3 SeenFrom(const Object* viewer, const Object* character);
};
