#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Shows the battle with the proportions 16:9. Wider screens get bars on both sides, narrower ones cut off the left and
/// right edges. Screens of about 4:3 keep the camera's own viewport.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// Does nothing: a battle keeps the bars that `SetPillarBox` has set.
    void ResetPillar() {}

    void OnStarted() override;

private:
    float targetAspectRatio = 0;
    float windowAspectRatio = 0;
    float scaleHeight = 0;  // despite its name, compares widths: above 1 if the window is wider than 16:9
    Ref<Camera> camera;
    Rect defaultRect;
    DESCRIBE(CameraBlackbar, (), targetAspectRatio, windowAspectRatio, scaleHeight, SetPillarBox)
};
