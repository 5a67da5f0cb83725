#pragma once

#include "core/SelfCreatedSingleton.h"

/// Settings of the battle for touches, the camera and distant sounds. A scene can contain one with other numbers.
class Values : public SelfCreatedSingleton<Values> {
public:
    static float DragUnit() { return Instance()->dragMoveThresholdUnit; }
    static float DragMap() { return Instance()->dragMoveThresholdMap; }
    static float CancelCameraMove() { return Instance()->cancelCameraMoveNearUnit; }
    /// Less on wide screens.
    static float CameraFocusExtra();
    static float SfxMaxDistToSummoner() { return Instance()->sfxMaxDistToSummoner; }

private:
    float dragMoveThresholdUnit = 10;     // pixels that a finger moves before it drags a unit
    float cancelCameraMoveNearUnit = 20;  // a touch this near to one of our units does not drag the map
    float dragMoveThresholdMap = 50;      // pixels that a finger moves before it drags the map
    float cameraFocusExtra = 6.5f;        // how far below the ground the camera may look, where the buttons are
    float sfxMaxDistToSummoner = 100;     // distance at which a scripted sound becomes silent
    DESCRIBE(Values, (CachedTransformObject), dragMoveThresholdUnit, cancelCameraMoveNearUnit, dragMoveThresholdMap,
             cameraFocusExtra, sfxMaxDistToSummoner)
};
