#include "battlefield/FingerHit.h"

#include <algorithm>
#include <cmath>

#include "battlefield/ElbowRoom.h"
#include "core/AddMaths.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Sprite.h"

namespace {
constexpr float FINGER = 8, STEP = 2;  // units
constexpr int DIRECTIONS = 12;
constexpr float TURN = glm::two_pi<float>() / DIRECTIONS;

/// Returns the distance from a pixel to the nearest visible part of the picture. The result is more than FINGER if
/// nothing is near.
float BesidePicture(const Sprite& picture, vec2 pixel, const View& view, float unit) {
    if (picture.IsSeenAt(pixel, view)) return 0;
    for (float away = STEP; away <= FINGER; away += STEP)
        for (int i = 0; i < DIRECTIONS; ++i) {
            const float angle = TURN * static_cast<float>(i);
            if (picture.IsSeenAt(pixel + vec2(std::cos(angle), std::sin(angle)) * away * unit, view)) return away;
        }
    return FINGER + STEP;
}
}  // namespace

FingerHit::FingerHit(const Object* character, std::initializer_list<Sprite*> pictures, vec3 finger) {
    const Camera* camera = Camera::Main();
    bool isDrawn = false;
    const auto take = [this](float away, Sprite* its) {
        if (away > FINGER || away >= beside) return;
        beside = away;
        picture = its;
    };
    for (Sprite* each : pictures) {
        if (!each || !camera) continue;
        isDrawn = true;
        const vec2 pixel(camera->WorldToScreen(finger));
        take(BesidePicture(*each, pixel, camera->CurrentView(), camera->PixelsPerUnit()), each);
    }
    if (!isDrawn) take(AddMaths::GroundDistance(ElbowRoom::SeenAt(character), finger), nullptr);
}

bool FingerHit::Beats(const FingerHit& other) const {
    if (beside != other.beside) return beside < other.beside;
    if (!picture || !other.picture || picture == other.picture) return false;
    return Painter::IsInFront(picture, other.picture, Camera::Main()->CurrentView());
}
