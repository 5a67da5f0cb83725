#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "engine/data/Space.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"

/// What a ray meets first; false if it met nothing.
struct Hit {
    Collider* collider = nullptr;
    Object* object = nullptr;
    vec3 point{0};
    float distance = 0;
    explicit operator bool() const { return collider != nullptr; }
};

/// Shapes that touch each other, and finding shapes. Masks are sums of layers.
namespace Contacts {

constexpr float ENDLESS = std::numeric_limits<float>::max();

/// Step 8 of a frame: contacts begin and end.
void Update();

Hit Cast(const Ray& ray, std::uint32_t mask = ~0u, float length = ENDLESS);
/// Through a pixel of the screen, among what the camera can see.
Hit Cast(const Camera& camera, vec2 pixel, std::uint32_t mask = ~0u, float length = ENDLESS);
/// What a finger means at a pixel: among all whose shape or picture lies there the one whose picture is drawn in front,
/// however high its shape reaches. What has no picture lies behind all that have one.
Hit Pick(const Camera& camera, vec2 pixel, std::uint32_t mask = ~0u);
/// What a ball on the ground touches, oldest first.
std::vector<Collider*> Around(vec3 center, float radius, std::uint32_t mask = ~0u);

}  // namespace Contacts
