#pragma once

#include <functional>
#include <string>
#include <vector>

/// The settings of a battle to play.
struct Battle {
    std::string level, mode, difficulty, playerType;  // such as "Level 3", "Story", "Easy", "friend"
    std::string savedGame;  // a file in tests/scenarios/saves; empty: what a player has at the first visit to the level
    std::string favouriteClass;  // is always in the deck and summoned first; may be empty
    std::string onlyFight;       // the path point of the only fight to play; empty: the whole level
    std::string pictureFolder;   // empty: saves no pictures of the battle
    std::string screenWidth = "1366", screenHeight = "768";
    int seed = 1;
};

/// The result of a battle.
struct BattleResult {
    bool isPlayed = false;  // false if the game crashed or could not start the battle
    bool isWon = false;
    int stars = 0;
    float seconds = 0;
};

/// Plays all battles, some of them at the same time. Calls `reportResult` after each battle with its result and all
/// that the game has printed.
void PlayBattles(
    const std::vector<Battle>& battles, int maxParallel,
    const std::function<void(const Battle&, const BattleResult&, const std::string& output)>& reportResult);
