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
    bool displayHitEffectOnce = false;  // despite its name, makes the attack hit only once, at the first moment
    std::vector<int> framePresets;
    DESCRIBE(AnimFramePreset, (), animName, hitEffect, isFloorEffect, displayHitEffectOnce, framePresets)
};
