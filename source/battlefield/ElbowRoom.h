#pragma once

#include "engine/data/Space.h"

class GroupSpriteController;
class Object;

/// Figures that fight hand to hand stand closer than they are wide. So that one sees who fights whom, those that would
/// hide each other are drawn a little further apart, side by side. Only the pictures move.
class ElbowRoom {
public:
    /// In every frame: they make room softly.
    static void Make();
    /// Where one sees a character: that is the one that a finger means.
    static vec3 SeenAt(const Object* character);

private:
    static bool TakesPart(const GroupSpriteController* figure);
    static float Pressure(GroupSpriteController* figure);
};
