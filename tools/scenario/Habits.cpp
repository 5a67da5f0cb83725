#include "Habits.h"

#include <map>

/// Returns the habits of a kind of player. Players without an entry behave like the friend.
const Habits& Habits::Of(BattleBot::Character playerType) {
    using enum BattleBot::Character;
    static const Habits friendHabits;
    static const std::map<BattleBot::Character, Habits> habits{
        {Child, {.tapsSwitches = false, .castsSkills = false, .movesUnits = false, .starsPerLevel = 1}},
        {Champion, {.starsPerLevel = 3}},
        {Buyer, {.tapsBossesAndItems = false, .tapsSwitches = false, .castsSkills = false, .movesUnits = false}},
        {Sceptic, {.castsSkills = false}},
        {Miser, {.summoningSeconds = 60}},
        {Fan, {.maxSummons = 1}},
        {Collector, {.buysUnitLevels = false}},
    };
    const auto found = habits.find(playerType);
    return found == habits.end() ? friendHabits : found->second;
}
