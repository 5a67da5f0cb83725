#include "battlefield/FingerHit.h"

#include <algorithm>
#include <cmath>

#include "battlefield/FigureSpacing.h"
#include "core/AddMaths.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Sprite.h"

namespace {
constexpr float MAX_TOUCH_DISTANCE = 8, TOUCH_SEARCH_STEP = 2;  // world units
constexpr int TOUCH_DIRECTIONS = 12;
constexpr float ANGLE_BETWEEN_DIRECTIONS = glm::two_pi<float>() / TOUCH_DIRECTIONS;

/// Returns the distance on the battlefield from a pixel to the nearest visible part of the sprite, or more than
/// MAX_TOUCH_DISTANCE if nothing is near. Tests the pixel itself, and then points on larger and larger circles around
/// it.
float DistanceToSprite(const Sprite& sprite, vec2 pixel, const View& view, float pixelsPerUnit) {
    if (sprite.IsSeenAt(pixel, view)) return 0;
    for (float distance = TOUCH_SEARCH_STEP; distance <= MAX_TOUCH_DISTANCE; distance += TOUCH_SEARCH_STEP)
        for (int i = 0; i < TOUCH_DIRECTIONS; ++i) {
            const float angle = ANGLE_BETWEEN_DIRECTIONS * static_cast<float>(i);
            const vec2 direction(std::cos(angle), std::sin(angle));
            if (sprite.IsSeenAt(pixel + direction * distance * pixelsPerUnit, view)) return distance;
        }
    return MAX_TOUCH_DISTANCE + TOUCH_SEARCH_STEP;
}
}  // namespace

/// Finds the sprite that is nearest to a touch, and its distance. Without sprites, the distance to the character's
/// position counts.
FingerHit::FingerHit(const Object* character, std::initializer_list<Sprite*> sprites, vec3 touchPosition) {
    const Camera* camera = Camera::Main();
    bool hasSprite = false;
    const auto useIfNearer = [this](float newDistance, Sprite* newSprite) {
        if (newDistance > MAX_TOUCH_DISTANCE || newDistance >= distance) return;
        distance = newDistance;
        hitSprite = newSprite;
    };

    for (Sprite* sprite : sprites) {
        if (!sprite || !camera) continue;
        hasSprite = true;
        const vec2 pixel(camera->WorldToScreen(touchPosition));
        useIfNearer(DistanceToSprite(*sprite, pixel, camera->CurrentView(), camera->PixelsPerUnit()), sprite);
    }
    if (!hasSprite)
        useIfNearer(AddMaths::GroundDistance(FigureSpacing::DrawnPosition(character), touchPosition), nullptr);
}

/// Whether the touch is nearer to this hit's sprite than to that of `other`. If both are equally near, the sprite in
/// front wins.
bool FingerHit::IsBetterThan(const FingerHit& other) const {
    if (distance != other.distance) return distance < other.distance;
    if (!hitSprite || !other.hitSprite || hitSprite == other.hitSprite) return false;
    return Painter::IsInFront(hitSprite, other.hitSprite, Camera::Main()->CurrentView());
}
