#pragma once

#include "core/SelfCreatedSingleton.h"

/// Settings of the battle for touches, the camera and distant sounds. To change them, add a Values object to the scene.
class Values : public SelfCreatedSingleton<Values> {
public:
    static float DragUnit() { return Instance()->dragMoveThresholdUnit; }
    static float DragMap() { return Instance()->dragMoveThresholdMap; }
    static float CancelCameraMove() { return Instance()->cancelCameraMoveNearUnit; }
    /// Returns how far the camera may look beyond the lower edge of the ground, in world units. Buttons cover this
    /// area. The distance is shorter on wide screens, and `BattleCamera` shortens it further.
    static float CameraFocusExtra();
    static float SfxMaxDistToSummoner() { return Instance()->sfxMaxDistToSummoner; }

private:
    /// A finger that has moved further than this number of pixels has not tapped. A dragged unit is sent away if the
    /// finger is lifted further than this number of world units from the unit.
    float dragMoveThresholdUnit = 10;
    float cancelCameraMoveNearUnit = 20;  // within this many world units of a unit, a touch does not drag the map
    float dragMoveThresholdMap = 50;      // pixels that a finger moves before it drags the map
    float cameraFocusExtra = 6.5f;        // the result of CameraFocusExtra on a screen of 4:3, in world units
    float sfxMaxDistToSummoner = 100;     // world units from the summoner at which a scripted sound becomes silent
    DESCRIBE(Values, (CachedTransformObject), dragMoveThresholdUnit, cancelCameraMoveNearUnit, dragMoveThresholdMap,
             cameraFocusExtra, sfxMaxDistToSummoner)
};
