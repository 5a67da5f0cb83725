#include "engine/data/Space.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float NOTHING = 1e-5f;
constexpr float UPRIGHT = 1e-4f;  // nearer than this to straight up or down, rotations about y and z are the same

float WithoutTurns(float degrees) {
    float turned = std::fmod(degrees, 360.0f);
    if (turned < 0) turned += 360.0f;
    return turned < 360.0f ? turned : 0;  // a value just below 0 is rounded up to 360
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
    const float cosine = std::hypot(m[0][1], m[1][1]);
    vec3 angles{std::atan2(-m[2][1], cosine), 0, 0};
    if (cosine < UPRIGHT) {
        angles.y = std::atan2(-m[0][2], m[0][0]);
    } else {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    }
    return WithoutTurns(glm::degrees(angles));
}

vec3 Slerp(vec3 from, vec3 to, float part) {
    part = std::clamp(part, 0.0f, 1.0f);
    const float start = glm::length(from), end = glm::length(to);
    const float sine = glm::length(glm::cross(from, to)) / (start * end);
    if (!(sine > NOTHING)) return glm::mix(from, to, part);  // the directions are parallel or opposite
    const float angle = std::atan2(sine, glm::dot(from, to) / (start * end));
    const vec3 direction = std::sin((1 - part) * angle) * from / start + std::sin(part * angle) * to / end;
    return direction / sine * glm::mix(start, end, part);
}

quat LookAlong(vec3 direction, vec3 up) {
    if (glm::length(direction) < NOTHING) return quat(1, 0, 0, 0);
    const vec3 z = glm::normalize(direction);
    vec3 x = glm::cross(up, z);
    // If the direction is parallel to `up`, any x axis will do.
    if (glm::length(x) < NOTHING) x = glm::cross(std::abs(z.y) < 0.9f ? vec3(0, 1, 0) : vec3(0, 0, -z.y), z);
    x = glm::normalize(x);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}
