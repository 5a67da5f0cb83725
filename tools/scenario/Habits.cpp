#include "Habits.h"

#include <map>

const Habits& Habits::Of(Commander::Character character) {
    using enum Commander::Character;
    static const Habits all;
    static const std::map<Commander::Character, Habits> habits{
        {Child, {.switches = false, .casts = false, .moves = false, .stars = 1}},
        {Champion, {.stars = 3}},
        {Buyer, {.taps = false, .switches = false, .casts = false, .moves = false}},
        {Sceptic, {.casts = false}},
        {Miser, {.callsFor = 60}},
        {Fan, {.friends = 1}},
        {Collector, {.levels = false}},
    };
    const auto own = habits.find(character);
    return own == habits.end() ? all : own->second;
}
