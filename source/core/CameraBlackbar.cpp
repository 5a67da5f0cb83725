#include "core/CameraBlackbar.h"

#include "core/Instant.h"

DESCRIBED_BEHAVIOUR(CameraBlackbar);

namespace {
constexpr float WIDE = 16.0f / 9;
constexpr float TABLET_FROM = 1.3f, TABLET_TO = 1.4f;
}  // namespace

void CameraBlackbar::OnStarted() {
    camera = object->GetBelow<Camera>();
    if (camera) defaultRect = camera->viewport;
    SetPillarBox();
}

void CameraBlackbar::SetPillarBox() {
    windowAspectRatio = Instant::aspectRatioRev();
    if (windowAspectRatio > TABLET_FROM && windowAspectRatio < TABLET_TO) return;
    targetAspectRatio = WIDE;
    scaleHeight = windowAspectRatio / targetAspectRatio;
    const float width = 1 / scaleHeight;
    if (camera) camera->viewport = {(1 - width) / 2, 0, width, 1};
}
