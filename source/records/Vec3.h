#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// Contains a `vec3`, such as a position or a scale. Records use this type for lists and for optional members.
struct Vec3 {
    vec3 pos{0};
    DESCRIBE(Vec3, (), pos)
};
