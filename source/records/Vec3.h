#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// A place as an item of the stages' lists.
struct Vec3 {
    vec3 pos{0};
    DESCRIBE(Vec3, (), pos)
};
