#pragma once

#include <vector>

class AnimatedSprite;
struct AnimFramePreset;

/// The times of the hits in an attack clip. Each hit has the seconds since the previous hit, or since the clip's
/// beginning.
struct SwingTimes {
    std::vector<float> secondsBeforeHits;
    float secondsAfterLastHit;

    SwingTimes(std::vector<float> waits, float clipSeconds);
    /// Returns the seconds before each hit of an attack clip. `preset` contains the same times as numbers of frames. If
    /// it is null, the result is empty. A `durationScale` of 2 means that the clip takes twice as long.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
