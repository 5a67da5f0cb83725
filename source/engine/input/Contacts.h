#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "engine/data/Space.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"

/// The result of a search for colliders: the collider that was found, and where it was hit. Converts to false if none
/// was found.
struct Hit {
    Collider* collider = nullptr;
    Object* object = nullptr;
    vec3 point{0};
    float distance = 0;
    explicit operator bool() const { return collider != nullptr; }
};

/// Detects contacts between colliders, and finds colliders. `layers` limits a search to colliders on these layers.
namespace Contacts {

constexpr float INFINITE_DISTANCE = std::numeric_limits<float>::max();

/// Raises the events of all contacts between colliders that have begun or ended. Called once a frame.
void Update();

/// Returns the nearest collider that a ray hits, at most `maxDistance` from the start of the ray.
Hit Raycast(const Ray& ray, std::uint32_t layers = ~0u, float maxDistance = INFINITE_DISTANCE);
/// Returns the nearest collider at a pixel of the screen, among those that the camera shows.
Hit Raycast(const Camera& camera, vec2 pixel, std::uint32_t layers = ~0u, float maxDistance = INFINITE_DISTANCE);
/// Returns the collider that a touch at this pixel selects. The player can touch the collider itself, or the picture of
/// its object. If several colliders are touched, the one whose picture is drawn in front is selected. A collider
/// without a picture is selected only if none with a picture is touched.
Hit Pick(const Camera& camera, vec2 pixel, std::uint32_t layers = ~0u);
/// Returns all colliders that touch a circle on the ground, the oldest first.
std::vector<Collider*> CollidersInCircle(vec3 center, float radius, std::uint32_t layers = ~0u);

}  // namespace Contacts
