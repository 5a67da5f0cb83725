#pragma once

#include <vector>

class AnimatedSprite;
struct AnimFramePreset;

/// The hits of an attack clip: the seconds from one hit to the next, and the rest of the clip after the last one.
struct SwingTimes {
    std::vector<float> secondsBeforeHits;
    float secondsAfterLastHit;

    SwingTimes(std::vector<float> waits, float clipSeconds);
    /// Returns the times that a preset gives for its clip, or an empty list without a preset. `durationScale` lengthens
    /// the times if the clip is played more slowly.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
