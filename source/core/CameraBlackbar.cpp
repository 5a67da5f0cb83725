#include "core/CameraBlackbar.h"

#include <cmath>

#include "core/Instant.h"
#include "engine/draw/Screen.h"

DESCRIBED_BEHAVIOUR(CameraBlackbar);

namespace {
constexpr float BATTLE_ASPECT_RATIO = 16.0f / 9;
constexpr float MIN_4_TO_3_RATIO = 1.3f, MAX_4_TO_3_RATIO = 1.4f;
constexpr float VIEWPORT_WIDTH_TOLERANCE = 0.001f;  // so that a screen of 1366 x 768 counts as 16:9
}  // namespace

void CameraBlackbar::OnStarted() {
    camera = object->GetBelow<Camera>();
    if (camera) defaultRect = camera->viewport;
    Screen::onResized.Add(this, &CameraBlackbar::SetPillarBox);
    SetPillarBox();
}

/// Gives the camera a viewport of 16:9 that is as high as the screen. On a screen of about 4:3, the viewport is the
/// whole screen.
void CameraBlackbar::SetPillarBox() {
    windowAspectRatio = Instant::aspectRatioRev();  // width divided by height
    const bool isAbout4To3 = windowAspectRatio > MIN_4_TO_3_RATIO && windowAspectRatio < MAX_4_TO_3_RATIO;
    if (isAbout4To3) {
        if (camera) camera->viewport = defaultRect;
        return;
    }

    // Calculate the width of the viewport as a fraction of the screen's width. Example: on a screen of 18:9, the
    // viewport is 16/18 of the screen's width. On a narrow screen, the viewport is wider than the screen.
    targetAspectRatio = BATTLE_ASPECT_RATIO;
    const float relativeScreenWidth = windowAspectRatio / targetAspectRatio;  // 1 for a screen of 16:9
    scaleHeight = relativeScreenWidth;
    const float exactWidth = 1 / relativeScreenWidth;
    const bool almostFits = std::abs(1 - exactWidth) < VIEWPORT_WIDTH_TOLERANCE;
    const float viewportWidth = almostFits ? 1 : exactWidth;

    const float leftEdge = (1 - viewportWidth) / 2;  // the viewport is in the middle of the screen
    if (camera) camera->viewport = {leftEdge, 0, viewportWidth, 1};
}
