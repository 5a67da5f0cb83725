#pragma once

#include "BattleBot.h"

/// What a kind of automatic player does in a battle. The friend does everything, so the results of the others show what
/// each habit is worth.
struct Habits {
    bool tapsBossesAndItems = true;
    bool tapsSwitches = true;  // such as gongs and lanterns
    bool castsSkills = true;
    bool movesUnits = true;  // to where they are needed, and out of rings that announce an attack
    bool buysUnitLevels = true;
    std::size_t maxSummons = 1000;                           // how many units the player summons in a battle
    float summoningSeconds = BattleBot::MAX_BATTLE_SECONDS;  // summons no units later than that
    int starsPerLevel = 2;                                   // how many stars such a player usually wins

    /// Returns the habits of a kind of player.
    static const Habits& Of(BattleBot::Character playerType);
};
