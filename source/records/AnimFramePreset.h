#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// The times at which the attack in a clip hits. `framePresets` has the number of frames before the first hit, then
/// from each hit to the next.
struct AnimFramePreset {
    std::string animName;
    std::string hitEffect;
    bool isFloorEffect = false;
    bool displayHitEffectOnce = false;  // all hits after the first are ignored
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
