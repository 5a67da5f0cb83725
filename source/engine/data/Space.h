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

/// Returns the rotation with these angles about the x, y and z axis. The one about z is applied first, then x, then y.
quat ToRotation(vec3 degrees);
/// Returns the angles of a rotation about the x, y and z axis, in degrees from 0 to 360. The rotation about z comes
/// first, then x, then y.
vec3 ToEulerAngles(quat rotation);
/// Adds or subtracts multiples of 360 degrees, so that each angle is at least 0 and less than 360.
vec3 WrapDegrees(vec3 degrees);
/// Returns a position between `from` and `to`, on an arc around the origin. `fraction` is 0 for `from` and 1 for `to`.
vec3 Slerp(vec3 from, vec3 to, float fraction);
/// Returns the rotation that turns the z axis to `direction`, and the y axis as near to `up` as possible. If
/// `direction` is (0, 0, 0), the rotation turns nothing.
quat LookAlong(vec3 direction, vec3 up = {0, 1, 0});
