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
    /// Returns the waiting times that a preset gives for its clip, or an empty list without a preset. With a
    /// `durationScale` of 2, the clip is played half as fast.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
