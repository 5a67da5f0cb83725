#pragma once

#include "Commander.h"

/// What a kind of player does in a fight. The friend does everything, so the results of the others show what each habit
/// is worth.
struct Habits {
    bool tapsBossesAndItems = true;                          // taps bosses, and items on the ground
    bool tapsSwitches = true;                                // taps gongs and lanterns
    bool castsSkills = true;                                 // uses the Summoner's skills
    bool movesUnits = true;                                  // moves units to where they are needed, and out of rings
    bool buysUnitLevels = true;                              // buys levels for units
    std::size_t maxSummons = 1000;                           // the most units that the player summons in a battle
    float summoningSeconds = BattleBot::MAX_BATTLE_SECONDS;  // seconds; summons no units after that
    int starsPerLevel = 2;                                   // that such a player usually wins in a level

    static const Habits& Of(BattleBot::Character playerType);
};
