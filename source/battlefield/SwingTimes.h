#pragma once

#include <vector>

class AnimatedSprite;
struct AnimFramePreset;

/// The hits of an attack clip: the seconds from one hit to the next, and the rest of the clip after the last one.
struct SwingTimes {
    std::vector<float> hits;
    float rest;

    SwingTimes(std::vector<float> hits, float length);
    /// Returns the times that a preset gives for its clip, or an empty list without a preset. `factor` lengthens the
    /// times if the clip is played more slowly.
    static std::vector<float> Hits(const AnimatedSprite* figure, const AnimFramePreset* preset, float factor = 1);
};
