#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/MapPan.h"

/// Moves the camera to one or several points when a trigger fires, to show the player something.
class MapPanController : public CachedTransformObject {
public:
    /// Starts the camera movement that belongs to this trigger, if there is one.
    static void CheckForMapPan(const std::string& triggerName);
    static bool MapIsPanning();
    /// Returns how many seconds the current or latest camera movement takes in all.
    static float MapPanTime();
    /// Called when the camera has shown all points. Starts the tutorial step that follows, if there is one.
    void StopMapPan();

    void OnCreated() override { mapPanControl = this; }

private:
    Sequence MapPanning(MapPan pan);

    inline static Ref<MapPanController> mapPanControl;
    Flag _mapIsPanning;
    float _mapPanTime = 0;
    std::optional<MapPan> activeMapPan;
    DESCRIBE(MapPanController, (CachedTransformObject), _mapPanTime)
};
