#include "engine/input/Collider.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "engine/data/DescribedBehaviour.h"
#include "engine/input/Touches.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Collider);
DESCRIBED_BEHAVIOUR(BoxCollider);
DESCRIBED_BEHAVIOUR(SphereCollider);
DESCRIBED_BEHAVIOUR(Body);

namespace {
constexpr float THIN = 1e-4f;  // added to each side, so that flat boxes can be hit

float LongestAxis(const mat4& toWorld) {
    return std::max({glm::length(vec3(toWorld[0])), glm::length(vec3(toWorld[1])), glm::length(vec3(toWorld[2]))});
}
}  // namespace

vec3 Collider::WorldCenter() const { return object->PointToWorld(center); }
void Collider::OnCreated() { Touches::Get().Join(*this); }
// A collider that returns to a pool stays in the list. Its contacts end with all others in the next update.
void Collider::OnDestroyed() {
    if (IsDestroyed()) Touches::Get().Leave(*this);
}
Collider::~Collider() { Touches::Get().Leave(*this); }

vec3 BoxCollider::Reach() const {
    const mat4& toWorld = object->ToWorld();
    vec3 reach(0);
    for (int i = 0; i < 3; ++i) reach += glm::abs(vec3(toWorld[i])) * std::abs(size[i]) * 0.5f;
    return reach;
}

float BoxCollider::Meet(vec3 from, vec3 direction) const {
    const mat4& toWorld = object->ToWorld();
    std::array<vec3, 3> axes{vec3(toWorld[0]), vec3(toWorld[1]), vec3(toWorld[2])};
    std::array<float, 3> halves{};
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        halves[i] = length * std::abs(size[i]) * 0.5f + THIN;
        if (length > 0) axes[i] /= length;
    }
    // A flat box still has a face. A box that is scaled to a line or a point has none, and every ray would seem to hit
    // it.
    if (std::ranges::count(axes, vec3(0)) > 1) return -1;
    for (int i = 0; i < 3; ++i)
        if (axes[i] == vec3(0)) axes[i] = glm::cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);

    const vec3 way = WorldCenter() - from;
    float enters = 0, leaves = std::numeric_limits<float>::max();
    for (int i = 0; i < 3; ++i) {
        const float middle = glm::dot(axes[i], way), speed = glm::dot(axes[i], direction);
        if (std::abs(speed) < 1e-6f) {
            if (std::abs(middle) > halves[i]) return -1;
            continue;
        }
        const float a = (middle - halves[i]) / speed, b = (middle + halves[i]) / speed;
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return enters <= leaves ? enters : -1;
}

vec3 SphereCollider::Reach() const { return vec3(std::abs(radius) * LongestAxis(object->ToWorld())); }

float SphereCollider::Meet(vec3 from, vec3 direction) const {
    const vec3 way = WorldCenter() - from;
    const float along = glm::dot(way, direction), reach = Reach().x;
    const float depth = reach * reach - (glm::dot(way, way) - along * along);
    if (depth < 0 || along + std::sqrt(depth) < 0) return -1;
    return std::max(0.0f, along - std::sqrt(depth));
}
