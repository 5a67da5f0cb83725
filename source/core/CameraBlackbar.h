#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Sets the viewport of the battle's camera, an area in the middle of the screen. The viewport is as high as the screen
/// and has the shape 16:9. On a screen of about 4:3, it is the whole screen.
///
/// Despite its name, this class adds no black bars, because the battle fills the whole screen. A screen wider than 16:9
/// also shows what lies beside the viewport. A narrower screen shows only the middle of the viewport.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// Despite its name, does nothing.
    void ResetPillar() {}

    void OnStarted() override;

private:
    float targetAspectRatio = 0;
    float windowAspectRatio = 0;
    float scaleHeight = 0;  // not used: nothing reads this number
    Ref<Camera> camera;
    Rect defaultRect;
    DESCRIBE(CameraBlackbar, (), targetAspectRatio, windowAspectRatio, scaleHeight, SetPillarBox)
};
