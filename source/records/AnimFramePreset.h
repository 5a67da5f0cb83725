#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// When a clip hits: one frame for each hit.
struct AnimFramePreset {
    std::string animName;
    std::string hitEffect;
    bool isFloorEffect = false;
    bool displayHitEffectOnce = false;  // only the first hit does anything
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
