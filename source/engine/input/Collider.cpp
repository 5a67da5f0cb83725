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
// A collider that returns to a pool stays in the list. Its contacts end with all others in the next update.
void Collider::OnDestroyed() {
    if (IsDestroyed()) ColliderContacts::Get().Remove(*this);
}
Collider::~Collider() { ColliderContacts::Get().Remove(*this); }

vec3 BoxCollider::HalfExtents() const {
    const mat4& toWorld = object->ToWorld();
    vec3 halfExtents(0);
    for (int i = 0; i < 3; ++i) halfExtents += glm::abs(vec3(toWorld[i])) * std::abs(size[i]) * 0.5f;
    return halfExtents;
}

/// Follows the ray through the space between two opposite faces, for each axis of the box. It hits the box if it is in
/// all three spaces at the same time. Returns -1 if it misses.
float BoxCollider::DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const {
    const mat4& toWorld = object->ToWorld();
    std::array<vec3, 3> axes{vec3(toWorld[0]), vec3(toWorld[1]), vec3(toWorld[2])};
    std::array<float, 3> halfLengths{};
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        halfLengths[i] = length * std::abs(size[i]) * 0.5f + FLAT_BOX_MARGIN;
        if (length > 0) axes[i] /= length;
    }
    // A flat box still has a face. A box that is scaled to a line or a point has none, and every ray would seem to hit
    // it.
    if (std::ranges::count(axes, vec3(0)) > 1) return -1;
    for (int i = 0; i < 3; ++i)
        if (axes[i] == vec3(0)) axes[i] = glm::cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);

    const vec3 toCenter = WorldCenter() - rayOrigin;
    float entryDistance = 0, exitDistance = std::numeric_limits<float>::max();
    for (int i = 0; i < 3; ++i) {
        const float centerOnAxis = glm::dot(axes[i], toCenter), rayOnAxis = glm::dot(axes[i], rayDirection);
        if (std::abs(rayOnAxis) < 1e-6f) {
            if (std::abs(centerOnAxis) > halfLengths[i]) return -1;
            continue;
        }
        const float firstFace = (centerOnAxis - halfLengths[i]) / rayOnAxis,
                    secondFace = (centerOnAxis + halfLengths[i]) / rayOnAxis;
        entryDistance = std::max(entryDistance, std::min(firstFace, secondFace));
        exitDistance = std::min(exitDistance, std::max(firstFace, secondFace));
    }
    return entryDistance <= exitDistance ? entryDistance : -1;
}

vec3 SphereCollider::HalfExtents() const { return vec3(std::abs(radius) * LongestAxis(object->ToWorld())); }

/// Returns 0 if the ray starts inside of the sphere, and -1 if it misses.
float SphereCollider::DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const {
    const vec3 toCenter = WorldCenter() - rayOrigin;
    const float centerOnRay = glm::dot(toCenter, rayDirection), worldRadius = HalfExtents().x;
    const float squaredHalfChord =
        worldRadius * worldRadius - (glm::dot(toCenter, toCenter) - centerOnRay * centerOnRay);
    if (squaredHalfChord < 0 || centerOnRay + std::sqrt(squaredHalfChord) < 0) return -1;
    return std::max(0.0f, centerOnRay - std::sqrt(squaredHalfChord));
}
