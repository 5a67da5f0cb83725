#include "battlefield/WaveLineController.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/draw/Line.h"
#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(WaveLineController);

namespace {
constexpr float MIN_RING_RADIUS = 15, RADIUS_PER_EXTRA_FIGURE = 1.5f;
constexpr int FIGURES_IN_SMALLEST_RING = 3;
constexpr float RING_TOUCH_RADIUS_FACTOR = 22.0f / 15;  // of the ring's radius
constexpr int RING_POINTS_PER_UNIT = 3;
constexpr float RING_LINE_WIDTH_FACTOR = 32;  // multiplied by `radius / pointCount`
constexpr float BOTTOM_LINE_HEIGHT = -0.1f;   // the full ring lies below the one that gets shorter
constexpr float WAVE_CIRCLE_RADIUS = 21;      // fills the smallest ring; for its real radius see CirclePositions
constexpr float WAVE_CIRCLE_FADE_SECONDS = 0.5f;
constexpr int TAPS_TO_CALL_GROUP = 2;
}  // namespace

void WaveLineController::AddAsset() {
    const auto& groups = SceneInfoController::EnemySpawns();
    const auto waiting = std::ranges::count_if(groups, [](const auto& group) { return group->activeDelayTime > 0; });
    if (waiting > 0) GameController::AddAsset("Misc/", "Wave Circle", static_cast<int>(waiting));
}

/// Prepares the ring and the circle inside it, and hides both until an enemy group needs them.
void WaveLineController::OnCreated() {
    waveLines.Add(this);
    if (waveCircle) {
        // At this scale, the picture is 2 world units high. So the circle has a radius of 1 unit.
        const float scaleForRadius1 =
            Helper::SpriteSizeMultiplier(Helper::SpriteSize(waveCircle), Instant::CamOrthoSize(), Const::DESIGN_HEIGHT);
        const float scale = WAVE_CIRCLE_RADIUS * scaleForRadius1;
        waveCircle->Scale({scale, scale * Const::IsoPercentage, 0});  // flat, because it lies on the ground
        Helper::SetActive(waveCircle, false);
    }
    Enabled(false);
}

/// Shows a ring around a group of `figureCount` enemies that waits before it attacks. The player can tap the ring to
/// make the group attack sooner. Returns null if all rings are in use.
WaveLineController* WaveLineController::Spawn(vec3 position, int figureCount) {
    WaveLineController* ring = Helper::FirstFree(waveLines);
    if (!ring) return nullptr;
    ring->Enabled(true);
    ring->object->Position(position);
    const int extraFigures = std::max(figureCount - FIGURES_IN_SMALLEST_RING, 0);
    const float radius = MIN_RING_RADIUS + RADIUS_PER_EXTRA_FIGURE * static_cast<float>(extraFigures);
    ring->DrawWaveLine(radius, Color());  // white: the texture keeps its own colours
    if (ring->waveCircle) ring->waveCircle->object->LocalScale(vec3(radius / MIN_RING_RADIUS));
    ring->touchRadius = radius * RING_TOUCH_RADIUS_FACTOR;
    ring->_hp = TAPS_TO_CALL_GROUP;  // the taps that are still needed
    return ring;
}

bool WaveLineController::IsTouchedAt(vec3 touchPosition) const {
    return AddMaths::IsWithin2dEllipse(touchPosition, object->Position(), touchRadius,
                                       touchRadius * Const::IsoPercentage, /*isOnGround=*/true);
}

void WaveLineController::DrawWaveLine(float radius, Color color) {
    if (!line) line = CreateLine("Wave Circle", material, radius, color);
    if (!bottomLine) bottomLine = CreateLine("Wave Circle Bottom", material_bottom, radius, color);
    bottomLine->object->LocalPosition({0, BOTTOM_LINE_HEIGHT, 0});
    index = LineSegment() - 2;
}

/// Creates a line with the shape of the ring.
VectorLine* WaveLineController::CreateLine(const std::string& lineName, const std::string& texture, float radius,
                                           Color color) {
    const int pointCount = Helper::round(radius) * RING_POINTS_PER_UNIT;
    VectorLine* newLine = VectorLine::Create(lineName, object);
    newLine->object->LocalScale({1, 1, Const::IsoPercentage});  // flat: the points lie on the ground, where z is depth
    newLine->points = Helper::CirclePositions(vec3(0), pointCount, radius);
    newLine->texture = texture;
    // Nearly the same width for all rings, because a larger ring has more points.
    newLine->width = radius / static_cast<float>(pointCount) * RING_LINE_WIDTH_FACTOR;
    newLine->color = color;
    return newLine;
}

int WaveLineController::LineSegment() const { return line ? static_cast<int>(line->points.size()) : 0; }

void WaveLineController::DecrementCirclePoint() {
    index = std::max(index - 1, 0);
    if (line) line->lastShown = index;
}

/// Sets how many taps on the ring are still needed to make the enemy group attack early. When only one is needed, a
/// circle appears inside the ring.
void WaveLineController::HP(int remainingTaps) {
    if (remainingTaps == _hp) return;
    const bool wasRingTapped = remainingTaps < _hp;
    if (wasRingTapped) MainController::GenericTapSFX(/*soundIndex=*/0);
    // A tap beside the ring adds one to the number. But two taps on the ring are always enough.
    _hp = std::min(remainingTaps, TAPS_TO_CALL_GROUP);

    if (!waveCircle) return;
    const bool isOneTapEnough = remainingTaps <= 1;
    if (!isOneTapEnough) return Helper::SetActive(waveCircle, false);
    const bool isCircleShown = Helper::IsActive(waveCircle);
    if (isCircleShown) return;

    // Fade in the circle.
    Helper::SetActive(waveCircle, true);
    Tween::CancelAll(waveCircle->object);
    waveCircle->Alpha(0);
    Tween::Value(waveCircle->object, 0.0f, 1.0f, WAVE_CIRCLE_FADE_SECONDS,
                 [circle = waveCircle](float alpha) { circle->Alpha(alpha); });
}

void WaveLineController::CloseLine() {
    for (Ref<VectorLine>* drawnLine : {&line, &bottomLine}) {
        if (*drawnLine) (*drawnLine)->object->Destroy();
        *drawnLine = nullptr;
    }
    if (waveCircle) Helper::SetActive(waveCircle, false);
}
