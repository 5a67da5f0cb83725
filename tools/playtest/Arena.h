#pragma once

#include <functional>
#include <string>
#include <vector>

/// The settings of a battle to play.
struct Battle {
    std::string level, mode, difficulty, player;
    std::string save;       // a file in tests/scenarios/saves; empty: what a player has at the first visit to the level
    std::string favourite;  // a class that is always in the deck and summoned first; may be empty
    std::string fight;      // plays only the fight at this point of the way; empty: the whole level
    std::string pictures;   // a folder for pictures of the battle; empty: no pictures
    std::string width = "1366", height = "768";
    int seed = 1;
};

/// The result of a battle.
struct Report {
    bool isTold = false, isWon = false;  // `isTold` is false if the game crashed or could not start the battle
    int stars = 0;
    float seconds = 0;
};

/// Plays all battles, up to `atOnce` at the same time. Calls `tell` after each battle with its result and output.
void PlayAll(const std::vector<Battle>& battles, int atOnce,
             const std::function<void(const Battle&, const Report&, const std::string& said)>& tell);
