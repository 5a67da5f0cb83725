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
constexpr float RADIUS = 15, FOR_EACH_MORE = 1.5f;
constexpr int FIT_WELL = 3;          // figures for which the smallest ring is large enough
constexpr float TOUCH = 22.0f / 15;  // touches count up to this factor of the radius
constexpr int WAVE_POINTS_PER_UNIT = 3;
constexpr float PIXELS_PER_POINT = 32;  // line width for points that are one unit apart
constexpr float BELOW = -0.1f;          // the whole ring lies below the part that is left
constexpr float CIRCLE_SCALE = 21;
constexpr float CIRCLE_FADE_IN = 0.5f;
constexpr int MOST_TAPS = 2;
}  // namespace

void WaveLineController::AddAsset() {
    const auto& groups = SceneInfoController::EnemySpawns();
    const auto waiting = std::ranges::count_if(groups, [](const auto& group) { return group->activeDelayTime > 0; });
    if (waiting > 0) GameController::AddAsset("Misc/", "Wave Circle", static_cast<int>(waiting));
}

void WaveLineController::OnCreated() {
    waveLines.Add(this);
    if (waveCircle) {
        const float scale = CIRCLE_SCALE * Helper::SpriteSizeMultiplier(Helper::SpriteSize(waveCircle),
                                                                        Instant::CamOrthoSize(), Const::DESIGN_HEIGHT);
        waveCircle->Scale({scale, scale * Const::IsoPercentage, 0});
        Helper::SetActive(waveCircle, false);
    }
    Enabled(false);
}

WaveLineController* WaveLineController::Spawn(vec3 position, int figures) {
    WaveLineController* ring = Helper::FirstFree(waveLines);
    if (!ring) return nullptr;
    ring->Enabled(true);
    ring->object->Position(position);
    const float radius = RADIUS + FOR_EACH_MORE * static_cast<float>(std::max(figures - FIT_WELL, 0));
    ring->DrawWaveLine(radius, Color());
    if (ring->waveCircle) ring->waveCircle->object->LocalScale(vec3(radius / RADIUS));
    ring->touchRadius = radius * TOUCH;
    ring->_hp = MOST_TAPS;
    return ring;
}

bool WaveLineController::IsHit(vec3 finger) const {
    return AddMaths::IsWithin2dEllipse(finger, object->Position(), touchRadius, touchRadius * Const::IsoPercentage,
                                       true);
}

void WaveLineController::DrawWaveLine(float radius, Color color) {
    if (!line) line = MakeLine("Wave Circle", material, radius, color);
    if (!bottomLine) bottomLine = MakeLine("Wave Circle Bottom", material_bottom, radius, color);
    bottomLine->object->LocalPosition({0, BELOW, 0});
    index = LineSegment() - 2;
}

VectorLine* WaveLineController::MakeLine(const std::string& lineName, const std::string& texture, float radius,
                                         Color color) {
    const int count = Helper::round(radius) * WAVE_POINTS_PER_UNIT;
    VectorLine* made = VectorLine::Create(lineName, object);
    made->object->LocalScale({1, 1, Const::IsoPercentage});
    made->points = Helper::CirclePositions(vec3(0), count, radius);
    made->texture = texture;
    made->width = radius / static_cast<float>(count) * PIXELS_PER_POINT;
    made->color = color;
    return made;
}

int WaveLineController::LineSegment() const { return line ? static_cast<int>(line->points.size()) : 0; }

void WaveLineController::DecrementCirclePoint() {
    index = std::max(index - 1, 0);
    if (line) line->lastShown = index;
}

void WaveLineController::HP(int taps) {
    if (taps == _hp) return;
    if (taps < _hp) MainController::GenericTapSFX(0);
    _hp = std::min(taps, MOST_TAPS);
    if (!waveCircle) return;
    if (taps > 1) return Helper::SetActive(waveCircle, false);
    if (Helper::IsActive(waveCircle)) return;

    Helper::SetActive(waveCircle, true);
    Tween::CancelAll(waveCircle->object);
    waveCircle->Alpha(0);
    Tween::Value(waveCircle->object, 0.0f, 1.0f, CIRCLE_FADE_IN,
                 [circle = waveCircle](float alpha) { circle->Alpha(alpha); });
}

void WaveLineController::CloseLine() {
    for (Ref<VectorLine>* each : {&line, &bottomLine}) {
        if (*each) (*each)->object->Destroy();
        *each = nullptr;
    }
    if (waveCircle) Helper::SetActive(waveCircle, false);
}
