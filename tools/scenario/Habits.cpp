#include "Habits.h"

#include <map>

/// Returns the habits of a kind of player. Players without an entry have those of the friend. The statue is one of
/// them, but does nothing in a fight, so that only `starsPerLevel` matters.
const Habits& Habits::Of(BattleBot::Character playerType) {
    using enum BattleBot::Character;
    static const Habits friendHabits;
    static const std::map<BattleBot::Character, Habits> habitsByType{
        {Child, {.tapsSwitches = false, .castsSkills = false, .movesUnits = false, .starsPerLevel = 1}},
        {Champion, {.starsPerLevel = 3}},
        {Buyer, {.tapsBossesAndItems = false, .tapsSwitches = false, .castsSkills = false, .movesUnits = false}},
        {Sceptic, {.castsSkills = false}},
        {Miser, {.summoningSeconds = 60}},
        {Fan, {.maxSummons = 1}},
        {Collector, {.buysUnitLevels = false}},
    };
    const auto found = habitsByType.find(playerType);
    return found == habitsByType.end() ? friendHabits : found->second;
}
