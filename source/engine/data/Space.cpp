#include "engine/data/Space.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float NEARLY_ZERO = 1e-5f;
// If the angle about x has a smaller cosine, the rotation looks straight up or down. Rotations about y and z then do
// the same.
constexpr float GIMBAL_LOCK_COSINE = 1e-4f;

float WrapDegrees(float degrees) {
    float wrapped = std::fmod(degrees, 360.0f);
    if (wrapped < 0) wrapped += 360.0f;
    return wrapped < 360.0f ? wrapped : 0;  // a value just below 0 is rounded up to 360
}
}  // namespace

vec3 WrapDegrees(vec3 degrees) { return {WrapDegrees(degrees.x), WrapDegrees(degrees.y), WrapDegrees(degrees.z)}; }

quat ToRotation(vec3 degrees) {
    const vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, vec3(0, 1, 0)) * glm::angleAxis(angles.x, vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, vec3(0, 0, 1));
}

/// Reverses `ToRotation`: returns the angles about x, y and z in degrees.
vec3 ToEulerAngles(quat rotation) {
    const glm::mat3 matrix = glm::mat3_cast(rotation);
    // `atan2(sine, cosine)` returns the angle, also if both are multiplied by the same positive number, such as cos(x).
    // The matrix contains these sines and cosines:
    // [0][1] = cos(x) * sin(z)    [2][0] = cos(x) * sin(y)    [2][1] = -sin(x)
    // [1][1] = cos(x) * cos(z)    [2][2] = cos(x) * cos(y)
    const float sineOfX = -matrix[2][1];
    const float cosineOfX = std::hypot(matrix[0][1], matrix[1][1]);
    vec3 angles{std::atan2(sineOfX, cosineOfX), 0, 0};
    const bool looksUpOrDown = cosineOfX < GIMBAL_LOCK_COSINE;
    if (looksUpOrDown) {
        // cos(x) is almost 0, so the elements above do not tell y and z. Many pairs of y and z give the same rotation.
        // Choose the pair with z = 0. Then [0][2] = -sin(y) and [0][0] = cos(y).
        const float sineOfY = -matrix[0][2], cosineOfY = matrix[0][0];
        angles.y = std::atan2(sineOfY, cosineOfY);
    } else {
        angles.y = std::atan2(matrix[2][0], matrix[2][2]);
        angles.z = std::atan2(matrix[0][1], matrix[1][1]);
    }
    return WrapDegrees(glm::degrees(angles));
}

/// Returns a position between `from` and `to`, on an arc around the origin. The direction and the distance from the
/// origin both change evenly.
vec3 Slerp(vec3 from, vec3 to, float fraction) {
    fraction = std::clamp(fraction, 0.0f, 1.0f);
    const float fromLength = glm::length(from), toLength = glm::length(to);
    const float sine = glm::length(glm::cross(from, to)) / (fromLength * toLength);
    // `sine` is 0 if the directions are parallel or opposite, and NaN if a length is 0. In both cases there is no arc.
    const bool hasArc = sine > NEARLY_ZERO;
    if (!hasArc) return glm::mix(from, to, fraction);
    const float angle = std::atan2(sine, glm::dot(from, to) / (fromLength * toLength));
    const vec3 direction =
        (std::sin((1 - fraction) * angle) * from / fromLength + std::sin(fraction * angle) * to / toLength) / sine;
    return direction * glm::mix(fromLength, toLength, fraction);
}

/// Returns the rotation with which an object faces `direction`: its z axis, the front, points there. Its y axis, the
/// upper side, points to `up` as far as possible.
quat LookAlong(vec3 direction, vec3 up) {
    const quat noRotation(1, 0, 0, 0);
    if (glm::length(direction) < NEARLY_ZERO) return noRotation;
    const vec3 z = glm::normalize(direction);

    // The x axis is at right angles to `up` and z. If these two are parallel, another direction must replace `up`.
    vec3 x = glm::cross(up, z);
    const bool isParallel = glm::length(x) < NEARLY_ZERO;
    if (isParallel) {
        // An object that faces straight up has its upper side at the back: (0, 0, -1). If it faces straight down, its
        // upper side is at the front: (0, 0, 1).
        const bool facesUpOrDown = std::abs(z.y) >= 0.9f;
        const vec3 newUp = facesUpOrDown ? vec3(0, 0, -z.y) : vec3(0, 1, 0);
        x = glm::cross(newUp, z);
    }
    x = glm::normalize(x);
    const vec3 y = glm::cross(z, x);
    return glm::normalize(glm::quat_cast(glm::mat3(x, y, z)));
}
