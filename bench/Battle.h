#pragma once

#include "../tests/WholeGame.h"

/// A battle of the real game, to measure how long its frames take. The characters have so much health that none dies.
class Battle : public WholeGame {
public:
    explicit Battle(const char* contentFolder);
    /// Adds characters at random positions. Half of them fight on each side.
    void AddCharacters(int count);
    /// Counts the characters that are in a fight.
    static int CountFighting();

    /// Plays a whole battle, including the main thread's part of drawing, and prints how long the longest frame took.
    /// Must be called before a World exists.
    static void PrintLongestFrames(const char* contentFolder);
    void Frame() override;

private:
    struct FrameTimes;
    static void StrengthenUnits();
    static void StrengthenEnemies();

    FrameTimes* frameTimes = nullptr;
};
