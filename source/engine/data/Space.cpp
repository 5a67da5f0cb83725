#include "engine/data/Space.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float NOTHING = 1e-5f;

float WithoutTurns(float degrees) {
    const float turned = std::fmod(degrees, 360.0f);
    return turned < 0 ? turned + 360.0f : turned;
}
}  // namespace

vec3 WithoutTurns(vec3 degrees) { return {WithoutTurns(degrees.x), WithoutTurns(degrees.y), WithoutTurns(degrees.z)}; }

quat ToRotation(vec3 degrees) {
    const vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, vec3(0, 1, 0)) * glm::angleAxis(angles.x, vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, vec3(0, 0, 1));
}

vec3 ToAngles(quat rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float sine = std::clamp(-m[2][1], -1.0f, 1.0f);
    vec3 angles{std::asin(sine), 0, 0};
    if (std::abs(sine) > 0.99999f) {
        angles.y = std::atan2(-m[0][2], m[0][0]);
    } else {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    }
    return WithoutTurns(glm::degrees(angles));
}

quat LookAlong(vec3 direction, vec3 up) {
    if (glm::length(direction) < NOTHING) return quat(1, 0, 0, 0);
    const vec3 z = glm::normalize(direction);
    vec3 x = glm::cross(up, z);
    // Straight along `up` any side is as good as another.
    if (glm::length(x) < NOTHING) x = glm::cross(std::abs(z.y) < 0.9f ? vec3(0, 1, 0) : vec3(0, 0, -z.y), z);
    x = glm::normalize(x);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}
