#pragma once

#include "engine/Engine.h"
#include "engine/draw/Camera.h"

/// Shows the battle as a picture of 16:9 that is as high as the window. A wider window has bars to the left and right
/// of the picture, and a narrower one cuts off the picture's sides. In a window of about 4:3, the battle fills the
/// window.
class CameraBlackbar : public Behaviour {
public:
    void SetPillarBox();
    /// Despite its name, does nothing: the bars to the left and right of the battle stay.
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
