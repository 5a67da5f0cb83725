#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"
#include "records/Vec3.h"

/// A camera movement that shows the player something when a trigger fires.
struct MapPan {
    struct Pan {
        float time = 0;
        float stayTime = 0;
        vec3 point{0};
        DESCRIBE(Pan, (), time, stayTime, point)
    };

    std::string name, trigger;
    float time = 0;            // duration of all movements, unless isAdvanced
    std::vector<Vec3> points;  // not used; see `pans`
    bool isAdvanced = false;   // each of the `pans` uses its own duration instead of the common one
    std::vector<Pan> pans;
    Tut0Type tutorial0 = Tut0Type::None;
    DESCRIBE(MapPan, (), name, trigger, time, points, isAdvanced, pans, tutorial0)
};
