#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// The times at which an attack hits while its clip plays. `framePresets` has the number of frames before the first
/// hit, then from each hit to the next.
struct AnimFramePreset {
    std::string animName;
    std::string hitEffect;
    bool isFloorEffect = false;
    bool displayHitEffectOnce = false;  // the attack hits only once, at the first of these times
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
