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

/// Raises the events of colliders that touch each other, and searches for colliders. `layers` limits a search to
/// certain layers, which are groups of objects such as "Enemy". It has one bit for each layer.
namespace Contacts {

constexpr float INFINITE_DISTANCE = std::numeric_limits<float>::max();

/// Raises the events of all contacts between colliders that have begun or ended. Called once a frame.
void Update();

/// Returns the first collider that a ray hits, or an empty `Hit` if there is none. `maxDistance` is the length of the
/// ray in world units.
Hit Raycast(const Ray& ray, std::uint32_t layers = ~0u, float maxDistance = INFINITE_DISTANCE);
/// Returns the nearest collider at a pixel of the screen, at most `maxDistance` world units away from the camera.
/// Ignores objects on layers that the camera does not show.
Hit Raycast(const Camera& camera, vec2 pixel, std::uint32_t layers = ~0u, float maxDistance = INFINITE_DISTANCE);
/// Returns the collider that a touch at this pixel selects. It is enough to touch the picture of the collider's object.
/// If several colliders are touched, returns the one whose picture is drawn in front. A collider without a picture is
/// returned only if none with a picture is touched.
Hit Pick(const Camera& camera, vec2 pixel, std::uint32_t layers = ~0u);
/// Returns all colliders that touch a circle on the ground, the oldest first.
std::vector<Collider*> CollidersInCircle(vec3 center, float radius, std::uint32_t layers = ~0u);

}  // namespace Contacts
