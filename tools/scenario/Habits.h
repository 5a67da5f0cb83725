#pragma once

#include "Commander.h"

/// What a player does in a fight. The friend leaves nothing out, so the others show what each of it is worth.
struct Habits {
    bool taps = true;      // bosses, and what lies on the ground
    bool switches = true;  // gongs and lanterns
    bool casts = true;     // the Summoner's skills
    bool moves = true;     // friends to where they are needed, and out of rings
    bool levels = true;    // friends
    std::size_t friends = 1000;
    float callsFor = Commander::LONGEST_BATTLE;  // seconds
    int stars = 2;                               // that such a player brings home from a level

    static const Habits& Of(Commander::Character character);
};
