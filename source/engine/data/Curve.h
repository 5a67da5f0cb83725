#pragma once

#include <vector>

#include "engine/data/Describe.h"

/// A smooth curve through keys. It is constant before the first key and after the last. Times and values may also be
/// below 0 or above 1.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;  // slopes before and after the key
        DESCRIBE(Key, (), time, value, in, out)
    };
    std::vector<Key> keys;
    DESCRIBE(Curve, (), keys)

    float At(float time) const;
};
