#pragma once

#include <vector>

#include "engine/data/Describe.h"

/// A smooth curve through points, which are called keys. Before the first key and after the last one, its value does
/// not change. Times and values may be any numbers.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;  // the slopes of the curve just before and just after the key
        DESCRIBE(Key, (), time, value, in, out)
    };
    std::vector<Key> keys;
    DESCRIBE(Curve, (), keys)

    float At(float time) const;
};
