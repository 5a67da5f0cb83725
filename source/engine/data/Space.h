#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;

/// Red, green, blue and alpha from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    friend bool operator==(const Color&, const Color&) = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    friend bool operator==(const Rect&, const Rect&) = default;
    bool Contains(vec2 point) const {
        return point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height;
    }
};

// ---- rotations. Angles are in degrees. They are applied about the z axis first, then x, then y.
quat ToRotation(vec3 degrees);
vec3 ToEulerAngles(quat rotation);
/// Adds or subtracts multiples of 360 degrees, so that each angle is in [0, 360).
vec3 WrapDegrees(vec3 degrees);
/// Interpolates between two positions on an arc around the origin. Direction and distance from the origin both change
/// evenly. `fraction` is between 0 and 1.
vec3 Slerp(vec3 from, vec3 to, float fraction);
/// Returns the rotation that turns the z axis to `direction`, and the y axis as near to `up` as possible. Returns the
/// identity if the direction has no length.
quat LookAlong(vec3 direction, vec3 up = {0, 1, 0});
