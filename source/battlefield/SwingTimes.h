#pragma once

#include <vector>

class AnimatedSprite;
struct AnimFramePreset;

/// The times of the hits in an attack clip: the seconds before the first hit, then from each hit to the next, and the
/// rest of the clip after the last one.
struct SwingTimes {
    std::vector<float> secondsBeforeHits;
    float secondsAfterLastHit;

    SwingTimes(std::vector<float> waits, float clipSeconds);
    /// Returns the seconds before each hit of an attack clip, as `preset` gives them, or an empty list if it is null. A
    /// `durationScale` of 2 means that the clip plays at half its speed.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
