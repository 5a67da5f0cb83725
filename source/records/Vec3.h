#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// The form in which lists in stage files store positions.
struct Vec3 {
    vec3 pos{0};
    DESCRIBE(Vec3, (), pos)
};
