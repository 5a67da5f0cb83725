#include "engine/data/Curve.h"

#include <algorithm>

/// Interpolates between the two keys around the time with a cubic Hermite spline. `out` is the slope of the curve just
/// after a key, `in` the slope just before one.
float Curve::At(float time) const {
    if (keys.empty()) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    const auto following = std::upper_bound(keys.begin(), keys.end(), time,
                                            [](float wantedTime, const Key& key) { return wantedTime < key.time; });
    const Key &before = *(following - 1), &after = *following;
    const float span = after.time - before.time, t = (time - before.time) / span;
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * before.value + (t3 - 2 * t2 + t) * span * before.out +
           (3 * t2 - 2 * t3) * after.value + (t3 - t2) * span * after.in;
}
