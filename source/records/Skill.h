/*
 * Keeps a skill's costs, ranges, durations and timers in one plain record, which starts with type
 * None and zeros.
 */
#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// A skill of the Summoner.
struct Skill {
    NESTED_ENUM(Type, None, Heal, DefUp, AoE, Trap, Fume)

    Type type = Type::None;
    int manaCost = 0;
    float effect = 0;
    float effectRadius = 0, spellCastRadius = 0;
    float stayActiveTime = 0, timeToCoolDown = 0;
    float coolDownTimer = 0, activeTimer = 0;
    vec3 skillActivePos{0};
    // A new member must be listed here too, or the description lacks it.
    DESCRIBE(Skill, (), type, manaCost, effect, effectRadius, spellCastRadius, stayActiveTime, timeToCoolDown,
             coolDownTimer, activeTimer, skillActivePos)
};
