#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Gives the battle's camera a viewport of 16:9 that is as high as the screen. A narrower screen cuts off the sides of
/// the viewport. On a wider screen, the camera also draws the battle beside the viewport, because its `bars` are
/// transparent. On a screen of about 4:3, the viewport is the whole screen.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// Despite its name, does nothing.
    void ResetPillar() {}

    void OnStarted() override;

private:
    float targetAspectRatio = 0;
    float windowAspectRatio = 0;
    float scaleHeight = 0;  // despite its name, compares widths: above 1 if the screen is wider than 16:9
    Ref<Camera> camera;
    Rect defaultRect;
    DESCRIBE(CameraBlackbar, (), targetAspectRatio, windowAspectRatio, scaleHeight, SetPillarBox)
};
