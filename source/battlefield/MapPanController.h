#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/MapPan.h"

/// Lets the camera show the player something, place after place, when a trigger fires.
class MapPanController : public CachedTransformObject {
public:
    static void CheckForMapPan(const std::string& triggerName);
    static bool MapIsPanning();
    /// Seconds that the present one takes in all.
    static float MapPanTime();
    /// The present one ends, and what it was to explain is explained.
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
