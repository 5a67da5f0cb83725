#pragma once

#include <vector>

class AnimatedSprite;
struct AnimFramePreset;

/// When a clip hits: seconds from one hit to the next, and what is left of it after the last.
struct SwingTimes {
    std::vector<float> hits;
    float rest;

    SwingTimes(std::vector<float> hits, float length);
    /// What a preset says of its clip; none without one. A clip that is played so many times slower hits later.
    static std::vector<float> Hits(const AnimatedSprite* figure, const AnimFramePreset* preset, float factor = 1);
};
