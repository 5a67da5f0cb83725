#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"
#include "records/Vec3.h"

/// A camera movement that shows the player something when a certain event of the stage happens. `trigger` is the name
/// of this event.
struct MapPan {
    struct Pan {
        float time = 0;
        float stayTime = 0;
        vec3 point{0};
        DESCRIBE(Pan, (), time, stayTime, point)
    };

    std::string name, trigger;
    /// Seconds that each movement in `pans` takes. 0 means one second. Not used if `isAdvanced` is true.
    float time = 0;
    std::vector<Vec3> points;  // not used; `pans` replaces it
    bool isAdvanced = false;   // whether each movement in `pans` has a duration of its own
    std::vector<Pan> pans;
    Tut0Type tutorial0 = Tut0Type::None;
    DESCRIBE(MapPan, (), name, trigger, time, points, isAdvanced, pans, tutorial0)
};
