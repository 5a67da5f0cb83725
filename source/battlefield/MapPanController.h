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
    /// Returns how many seconds the current camera movement takes in all.
    static float MapPanTime();
    /// Ends the current camera movement. Then starts the tutorial step that follows this movement, if there is one.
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
