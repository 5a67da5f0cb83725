#include "engine/input/Collider.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "engine/data/DescribedBehaviour.h"
#include "engine/input/ColliderContacts.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Collider);
DESCRIBED_BEHAVIOUR(BoxCollider);
DESCRIBED_BEHAVIOUR(SphereCollider);
DESCRIBED_BEHAVIOUR(Body);

namespace {
constexpr float FLAT_BOX_MARGIN = 1e-4f;  // added to each side, so that flat boxes can be hit

float LongestAxis(const mat4& toWorld) {
    return std::max({glm::length(vec3(toWorld[0])), glm::length(vec3(toWorld[1])), glm::length(vec3(toWorld[2]))});
}
}  // namespace

vec3 Collider::WorldCenter() const { return object->PointToWorld(center); }
void Collider::OnCreated() { ColliderContacts::Get().Add(*this); }
// A collider that returns to a pool stays in the list for its next use. The next update ends its contacts.
void Collider::OnDestroyed() {
    if (IsDestroyed()) ColliderContacts::Get().Remove(*this);
}
Collider::~Collider() { ColliderContacts::Get().Remove(*this); }

/// The box may be rotated. Returns half of the size of the upright box around it.
vec3 BoxCollider::HalfExtents() const {
    const mat4& toWorld = object->ToWorld();
    vec3 halfExtents(0);
    for (int i = 0; i < 3; ++i) halfExtents += glm::abs(vec3(toWorld[i])) * std::abs(size[i]) * 0.5f;
    return halfExtents;
}

/// Returns the distance from the start of the ray to the box, or -1 if the ray misses the box.
float BoxCollider::DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const {
    // Find the directions of the box's edges, and half of their lengths.
    const mat4& toWorld = object->ToWorld();
    std::array<vec3, 3> axes{vec3(toWorld[0]), vec3(toWorld[1]), vec3(toWorld[2])};
    std::array<float, 3> halfLengths{};
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        halfLengths[i] = length * std::abs(size[i]) * 0.5f + FLAT_BOX_MARGIN;
        if (length > 0) axes[i] /= length;
    }
    const auto zeroAxisCount = std::ranges::count(axes, vec3(0));
    if (zeroAxisCount > 1) return -1;  // the box is scaled to a line or a point
    // If the box is scaled flat, one axis is 0. Replace this axis by the direction perpendicular to the other two.
    for (int i = 0; i < 3; ++i)
        if (axes[i] == vec3(0)) axes[i] = glm::cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);

    // Each axis has two faces of the box, one at each end. Find where the ray enters and leaves the space between them.
    // The ray is inside of the box after the last entry and before the first exit.
    const vec3 toCenter = WorldCenter() - rayOrigin;
    float lastEntry = 0, firstExit = std::numeric_limits<float>::max();  // distances from the start of the ray
    for (int i = 0; i < 3; ++i) {
        const float centerOnAxis = glm::dot(axes[i], toCenter), rayOnAxis = glm::dot(axes[i], rayDirection);
        const bool isParallelToFaces = std::abs(rayOnAxis) < 1e-6f;
        if (isParallelToFaces) {
            if (std::abs(centerOnAxis) > halfLengths[i]) return -1;  // the ray is never between these faces
            continue;
        }
        const float firstFace = (centerOnAxis - halfLengths[i]) / rayOnAxis,
                    secondFace = (centerOnAxis + halfLengths[i]) / rayOnAxis;
        lastEntry = std::max(lastEntry, std::min(firstFace, secondFace));
        firstExit = std::min(firstExit, std::max(firstFace, secondFace));
    }
    return lastEntry <= firstExit ? lastEntry : -1;
}

vec3 SphereCollider::HalfExtents() const { return vec3(std::abs(radius) * LongestAxis(object->ToWorld())); }

/// Returns 0 if the ray starts inside of the sphere, and -1 if it misses.
float SphereCollider::DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const {
    const vec3 toCenter = WorldCenter() - rayOrigin;
    const float centerOnRay = glm::dot(toCenter, rayDirection), worldRadius = HalfExtents().x;
    const float squaredDistanceFromRay = glm::dot(toCenter, toCenter) - centerOnRay * centerOnRay;
    // The chord is the part of the ray inside of the sphere.
    const float squaredHalfChord = worldRadius * worldRadius - squaredDistanceFromRay;
    if (squaredHalfChord < 0) return -1;  // the ray passes beside the sphere
    const float halfChord = std::sqrt(squaredHalfChord);
    if (centerOnRay + halfChord < 0) return -1;  // the sphere lies behind the start of the ray
    return std::max(0.0f, centerOnRay - halfChord);
}
