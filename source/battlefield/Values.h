#pragma once

#include "core/SelfCreatedSingleton.h"

/// Settings of the battle for touches, the camera and distant sounds. To change them, add a Values object to the scene.
class Values : public SelfCreatedSingleton<Values> {
public:
    static float DragUnit() { return Instance()->dragMoveThresholdUnit; }
    static float DragMap() { return Instance()->dragMoveThresholdMap; }
    static float CancelCameraMove() { return Instance()->cancelCameraMoveNearUnit; }
    /// Returns how far the camera may look beyond the lower edge of the ground, in world units. Buttons cover this part
    /// of the screen. On wide screens, the distance is shorter. `BattleCamera` uses only a part of the distance.
    static float CameraFocusExtra();
    static float SfxMaxDistToSummoner() { return Instance()->sfxMaxDistToSummoner; }

private:
    /// A touch is a tap if the finger moves no further than this number of pixels. The same number is also used in
    /// world units: a dragged unit is only sent away if the finger is lifted further than this from the unit.
    float dragMoveThresholdUnit = 10;
    float cancelCameraMoveNearUnit = 20;  // within this many world units of a unit, a touch does not drag the map
    float dragMoveThresholdMap = 50;      // pixels that a finger moves before it drags the map
    float cameraFocusExtra = 6.5f;        // the result of CameraFocusExtra on a 4:3 screen, in world units
    float sfxMaxDistToSummoner = 100;     // world units from the summoner at which a scripted sound becomes silent
    DESCRIBE(Values, (CachedTransformObject), dragMoveThresholdUnit, cancelCameraMoveNearUnit, dragMoveThresholdMap,
             cameraFocusExtra, sfxMaxDistToSummoner)
};
