#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// A position or a scale. Records use this type instead of `vec3` in lists, and for values that can be missing.
struct Vec3 {
    vec3 pos{0};
    DESCRIBE(Vec3, (), pos)
};
