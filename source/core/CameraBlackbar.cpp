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

    targetAspectRatio = BATTLE_ASPECT_RATIO;
    const float relativeScreenWidth = windowAspectRatio / targetAspectRatio;
    scaleHeight = relativeScreenWidth;  // nothing reads this member

    // As a fraction of the screen's width. If this is above 1, the screen cuts off the sides of the viewport.
    const float pictureWidth = 1 / relativeScreenWidth;
    const bool almostFits = std::abs(1 - pictureWidth) < VIEWPORT_WIDTH_TOLERANCE;
    const float viewportWidth = almostFits ? 1 : pictureWidth;
    if (camera) camera->viewport = {(1 - viewportWidth) / 2, 0, viewportWidth, 1};
}
