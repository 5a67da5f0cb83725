#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Fits the battle's camera to a 16:9 picture: wider screens get bars on both sides, narrower ones lose the picture's
/// edges. Screens of 4:3 show it as it is.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// A battle keeps the picture of the menu before it.
    void ResetPillar() {}

    void OnStarted() override;

private:
    float targetAspectRatio = 0;
    float windowAspectRatio = 0;
    float scaleHeight = 0;
    Ref<Camera> camera;
    Rect defaultRect;
    DESCRIBE(CameraBlackbar, (), targetAspectRatio, windowAspectRatio, scaleHeight, SetPillarBox)
};
