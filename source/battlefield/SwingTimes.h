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
    /// Returns the seconds from the beginning of an attack clip to its first hit, then from each hit to the next.
    /// `preset` says which clip this is and when it hits. A `durationScale` of 2 doubles all times. Returns an empty
    /// list if the figure has no such clip, or if a pointer is null.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
