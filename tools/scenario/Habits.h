#pragma once

#include "Commander.h"

/// What a kind of player does in a fight. The friend does everything, so the results of the others show what each habit
/// is worth.
struct Habits {
    bool taps = true;                            // taps bosses, and items on the ground
    bool switches = true;                        // taps gongs and lanterns
    bool casts = true;                           // uses the Summoner's skills
    bool moves = true;                           // moves units to where they are needed, and out of rings
    bool levels = true;                          // buys levels for units
    std::size_t friends = 1000;                  // the most units that the player summons in a battle
    float callsFor = Commander::LONGEST_BATTLE;  // seconds; summons no units after that
    int stars = 2;                               // that such a player usually wins in a level

    static const Habits& Of(Commander::Character character);
};
