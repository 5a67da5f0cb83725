#pragma once

#include "BattleBot.h"

/// What a kind of automatic player does in a battle. `BattleBot::Character` describes the kinds. The friend has all
/// habits, so the results of players without one of them show what this habit is worth.
struct Habits {
    bool tapsBossesAndItems = true;
    bool tapsSwitches = true;  // objects of a stage that can be tapped, such as gongs and lanterns
    bool castsSkills = true;
    bool movesUnits = true;  // to where they are needed, and out of rings that announce an attack
    bool buysUnitLevels = true;
    std::size_t maxSummons = 1000;                           // how many units the player summons in a battle
    float summoningSeconds = BattleBot::MAX_BATTLE_SECONDS;  // after this time in a battle, summons no more units
    int starsPerLevel = 2;                                   // how many stars such a player usually wins in a level

    /// Returns the habits of a kind of player.
    static const Habits& Of(BattleBot::Character playerType);
};
