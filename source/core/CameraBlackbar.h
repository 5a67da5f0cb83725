#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Sets the viewport of the battle's camera, an area in the middle of the screen. The viewport has the height of the
/// screen and the shape 16:9. If the screen is narrower, the sides of the viewport are cut off. On a screen of about
/// 4:3, the viewport is the whole screen.
///
/// Despite its name, this class adds no black bars: if the screen is wider than 16:9, the camera also draws the battle
/// beside the viewport.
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
