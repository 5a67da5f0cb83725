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
    /// Returns the seconds before each hit of an attack clip. `preset` names the clip and gives these times in frames.
    /// With a `durationScale` of 2, the clip takes twice as long. Returns an empty list if the figure has no such clip,
    /// or if a pointer is null.
    static std::vector<float> SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                float durationScale = 1);
};
