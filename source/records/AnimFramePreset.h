#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// When the attack of a clip hits: the frames before the first hit, and from each hit to the next.
struct AnimFramePreset {
    std::string animName;
    std::string hitEffect;
    bool isFloorEffect = false;
    bool displayHitEffectOnce = false;  // only the first hit counts
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
