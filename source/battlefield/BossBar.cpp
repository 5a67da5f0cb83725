#include "battlefield/BossBar.h"

#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "core/Helper.h"
#include "engine/draw/Camera.h"

DESCRIBED_BEHAVIOUR(BossBar);

namespace {
constexpr float MAX_BOSS_BAR_HEIGHT_IN_VIEW = 0.76f;  // share of the distance from the view's centre to its upper edge
}

/// Lowers the bar if it would otherwise cover the stars at the upper edge of the screen.
void BossBar::OnFrame() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const float highestZ = camera->object->Position().z + MAX_BOSS_BAR_HEIGHT_IN_VIEW * camera->orthographicSize;
    const float feetZ = FigureSpacing::DrawnPosition(object->Parent()).z;
    Helper::reposLocalZ(object, std::clamp(highestZ - feetZ, 0.0f, usualHeight));
}
