#pragma once

#include "core/SelfCreatedSingleton.h"

/// Settings of the battle for touches, the camera and distant sounds. To change them, add a Values object to the scene.
class Values : public SelfCreatedSingleton<Values> {
public:
    static float DragUnit() { return Instance()->dragMoveThresholdUnit; }
    static float DragMap() { return Instance()->dragMoveThresholdMap; }
    static float CancelCameraMove() { return Instance()->cancelCameraMoveNearUnit; }
    /// Buttons cover the bottom of the screen. Behind them, the camera may show a strip beyond the edge of the ground.
    /// Returns the greatest height of this strip in world units, which is smaller on wider screens.
    static float CameraFocusExtra();
    static float SfxMaxDistToSummoner() { return Instance()->sfxMaxDistToSummoner; }

private:
    /// A touch is a tap if the finger moves no further than this number of pixels. The same number is also used in
    /// world units: a dragged unit is only sent away if the finger is lifted further than this from the unit.
    float dragMoveThresholdUnit = 10;
    float cancelCameraMoveNearUnit = 20;  // within this many world units of a unit, a touch does not drag the map
    float dragMoveThresholdMap = 50;      // pixels that a finger moves before it drags the map
    /// The camera may show a strip below the lower edge of the ground, because buttons cover this part of the screen.
    /// This number is the greatest height of the strip on a 4:3 screen, in world units. On wider screens, the strip is
    /// smaller.
    float cameraFocusExtra = 6.5f;
    float sfxMaxDistToSummoner = 100;  // world units from the summoner at which a scripted sound becomes silent
    DESCRIBE(Values, (CachedTransformObject), dragMoveThresholdUnit, cancelCameraMoveNearUnit, dragMoveThresholdMap,
             cameraFocusExtra, sfxMaxDistToSummoner)
};
