#pragma once

#include "../tests/WholeGame.h"

/// A battle of the real game, to measure how long its frames take.
class Battle : public WholeGame {
public:
    explicit Battle(const char* contentFolder);
    /// Adds characters at random positions. Half of them fight on each side. All characters in the battle then get so
    /// much health that none dies.
    void AddCharacters(int count);
    /// Returns how many characters are fighting at the moment.
    static int CountFighting();

    /// Plays a whole battle, including the main thread's part of drawing, and prints how long the longest frame took.
    /// Must be called before a World exists, because the battle runs in copies of this process.
    static void PrintLongestFrames(const char* contentFolder);
    /// Runs one frame. During `PrintLongestFrames`, also draws the frame and measures its time.
    void Frame() override;

private:
    struct FrameTimes;
    static void StrengthenUnits();
    static void StrengthenEnemies();

    FrameTimes* frameTimes = nullptr;  // where `Frame` stores its measurements; null if it does not measure
};
