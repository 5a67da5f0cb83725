#pragma once

#include "../tests/WholeGame.h"

/// A battle of the real game, for measuring. Its characters have so much health that they do not die.
class Battle : public WholeGame {
public:
    explicit Battle(const char* contentFolder);
    /// Spreads `count` characters over the field. Half of them fight on each side.
    void AddCharacters(int count);
    /// Counts the characters that are in a fight.
    static int CountFighting();

    /// Plays a whole battle, including the main thread's part of drawing, and prints the longest frame. Must be called
    /// before a World exists.
    static void PrintLongestFrames(const char* contentFolder);
    void Frame() override;

private:
    struct FrameTimes;
    static void StrengthenUnits();
    static void StrengthenEnemies();

    FrameTimes* frameTimes = nullptr;
};
