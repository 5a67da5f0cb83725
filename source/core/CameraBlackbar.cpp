#include "core/CameraBlackbar.h"

#include <cmath>

#include "core/Instant.h"
#include "engine/draw/Screen.h"

DESCRIBED_BEHAVIOUR(CameraBlackbar);

namespace {
constexpr float WIDE = 16.0f / 9;
constexpr float TABLET_FROM = 1.3f, TABLET_TO = 1.4f;
constexpr float HAIR = 0.001f;  // 1366 x 768 is wider by less than this, and gets no bars of a single pixel
}  // namespace

void CameraBlackbar::OnStarted() {
    camera = object->GetBelow<Camera>();
    if (camera) defaultRect = camera->viewport;
    Screen::onResized.Add(this, &CameraBlackbar::SetPillarBox);
    SetPillarBox();
}

void CameraBlackbar::SetPillarBox() {
    windowAspectRatio = Instant::aspectRatioRev();
    if (windowAspectRatio > TABLET_FROM && windowAspectRatio < TABLET_TO) {
        if (camera) camera->viewport = defaultRect;
        return;
    }
    targetAspectRatio = WIDE;
    scaleHeight = windowAspectRatio / targetAspectRatio;
    const float exact = 1 / scaleHeight, width = std::abs(1 - exact) < HAIR ? 1 : exact;
    if (camera) camera->viewport = {(1 - width) / 2, 0, width, 1};
}
