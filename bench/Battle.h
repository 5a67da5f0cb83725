#pragma once

#include "../tests/WholeGame.h"

/// A battle of the game whose fighters do not fall, for measuring.
class Battle : public WholeGame {
public:
    explicit Battle(const char* content);
    /// Spreads so many over the field, half on each side.
    void Fill(int figures);
    /// How many strike or are about to.
    static int Fighting();

    /// Plays a whole battle with all that drawing asks of the main thread, and tells which frames took it longest. Call
    /// this before there is a world.
    static void TellLongestFrames(const char* content);
    void Frame() override;

private:
    struct Times;
    static void StrengthenUs();
    static void StrengthenThem();

    Times* times = nullptr;
};
