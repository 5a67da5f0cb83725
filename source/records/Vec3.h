#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// A position as an element of a list in a stage file.
struct Vec3 {
    vec3 pos{0};
    DESCRIBE(Vec3, (), pos)
};
