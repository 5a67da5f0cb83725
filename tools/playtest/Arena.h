#pragma once

#include <functional>
#include <string>
#include <vector>

/// One battle that is to be played, and by whom.
struct Battle {
    std::string level, mode, difficulty, player;
    std::string save;       // of tests/scenarios/saves; none for what one has who comes to the level for the first time
    std::string favourite;  // a class that comes along and is called first; none for none
    std::string fight;      // the point of the way where all of it happens; none for the whole level
    std::string pictures;   // a folder for pictures of the battle; none for none
    std::string width = "1366", height = "768";
    int seed = 1;
};

/// How it went.
struct Report {
    bool isTold = false, isWon = false;
    int stars = 0;
    float seconds = 0;
};

/// Plays them all, some at once. Tells of each when it is over, and what was said in it.
void PlayAll(const std::vector<Battle>& battles, int atOnce,
             const std::function<void(const Battle&, const Report&, const std::string& said)>& tell);
