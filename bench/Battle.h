#pragma once

#include "../tests/WholeGame.h"

/// A battle of the real game, for measuring. Its characters have so much health that they do not die.
class Battle : public WholeGame {
public:
    explicit Battle(const char* content);
    /// Spreads `figures` characters over the field. Half of them fight on each side.
    void Fill(int figures);
    /// Counts the characters that are in a fight.
    static int Fighting();

    /// Plays a whole battle, including the main thread's part of drawing, and prints the longest frame. Must be called
    /// before a World exists.
    static void TellLongestFrames(const char* content);
    void Frame() override;

private:
    struct Times;
    static void StrengthenUs();
    static void StrengthenThem();

    Times* times = nullptr;
};
