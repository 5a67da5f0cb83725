#pragma once

#include <functional>
#include <string>
#include <vector>

/// The settings of a battle to play.
struct Battle {
    std::string level, mode, difficulty, playerType;
    std::string savedGame;  // a file in tests/scenarios/saves; empty: what a player has at the first visit to the level
    std::string favouriteClass;  // a class that is always in the deck and summoned first; may be empty
    std::string onlyFight;       // plays only the fight at this point of the way; empty: the whole level
    std::string pictureFolder;   // a folder for pictures of the battle; empty: no pictures
    std::string screenWidth = "1366", screenHeight = "768";
    int seed = 1;
};

/// The result of a battle.
struct BattleResult {
    bool isPlayed = false, isWon = false;  // `isPlayed` is false if the game crashed or could not start the battle
    int stars = 0;
    float seconds = 0;
};

/// Plays all battles, up to `maxParallel` at the same time. Calls `reportResult` after each battle with its result and
/// output.
void PlayBattles(
    const std::vector<Battle>& battles, int maxParallel,
    const std::function<void(const Battle&, const BattleResult&, const std::string& output)>& reportResult);
