#include "engine/data/Curve.h"

#include <algorithm>

/// Interpolates between the two keys around the time with a cubic Hermite spline.
float Curve::At(float time) const {
    if (keys.empty()) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    const auto following = std::upper_bound(keys.begin(), keys.end(), time,
                                            [](float wantedTime, const Key& key) { return wantedTime < key.time; });
    const Key &before = *(following - 1), &after = *following;
    const float span = after.time - before.time, t = (time - before.time) / span;
    const float t2 = t * t, t3 = t2 * t;
    const float beforeWeight = 2 * t3 - 3 * t2 + 1, afterWeight = 3 * t2 - 2 * t3;
    const float beforeSlopeWeight = (t3 - 2 * t2 + t) * span, afterSlopeWeight = (t3 - t2) * span;
    // `out` is the slope of the curve just after a key, `in` the slope just before one.
    return beforeWeight * before.value + beforeSlopeWeight * before.out + afterWeight * after.value +
           afterSlopeWeight * after.in;
}
