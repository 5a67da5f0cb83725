#pragma once

#include "core/SelfCreatedSingleton.h"

/// How the battle feels under the fingers, and what it sounds like from afar. A scene may bring one with other numbers.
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
    float cancelCameraMoveNearUnit = 20;  // a touch this near to one of our own does not drag the map
    float dragMoveThresholdMap = 50;      // pixels that a finger moves before it drags the map
    float cameraFocusExtra = 6.5f;        // how far below the ground the camera may look: buttons lie there
    float sfxMaxDistToSummoner = 100;     // where a scripted sound falls silent
    DESCRIBE(Values, (CachedTransformObject), dragMoveThresholdUnit, cancelCameraMoveNearUnit, dragMoveThresholdMap,
             cameraFocusExtra, sfxMaxDistToSummoner)
};
