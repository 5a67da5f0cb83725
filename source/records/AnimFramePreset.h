#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// The moments at which an attack hits while its clip plays. `framePresets` contains the number of frames until the
/// first hit, then the number from each hit to the next.
struct AnimFramePreset {
    std::string animName;
    std::string hitEffect;
    bool isFloorEffect = false;
    /// Despite its name, makes the attack hit only once. Only the first number in `framePresets` is then used.
    bool displayHitEffectOnce = false;
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
