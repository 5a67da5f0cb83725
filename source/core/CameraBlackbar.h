#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Shows the battle with the proportions 16:9. Wider screens get bars on both sides, narrower ones cut off the left and
/// right edges. Screens of about 4:3 keep the camera's own viewport.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// Meant to remove the bars again. Does nothing: the menu calls `SetPillarBox`, and the battle needs the same bars.
    void ResetPillar() {}

    void OnStarted() override;

private:
    float targetAspectRatio = 0;
    float windowAspectRatio = 0;
    float scaleHeight = 0;  // `windowAspectRatio` divided by `targetAspectRatio`: above 1 if the window is too wide
    Ref<Camera> camera;
    Rect defaultRect;
    DESCRIBE(CameraBlackbar, (), targetAspectRatio, windowAspectRatio, scaleHeight, SetPillarBox)
};
