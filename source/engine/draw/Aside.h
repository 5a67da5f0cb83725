#pragma once

#include "engine/data/Space.h"

class Sprite;

/// Draws a sprite so far beside its place, until it is told otherwise. Its object does not move, so nobody but who
/// looks at the screen learns of it. (0, 0, 0) brings it back.
void DrawAside(const Sprite* sprite, vec3 way);
