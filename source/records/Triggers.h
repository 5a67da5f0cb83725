#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// A condition of a trigger, for example that two enemies of a group have died. It belongs to an enemy group or an
/// obstacle. One or more conditions form a TriggerSetAND.
struct TriggerSet {
    NESTED_ENUM(Type, None, Before_Team_Die, After_X_Die, Engaged, Each_Die, OnHit)

    Type type = Type::None;
    int value = 0;          // for After_X_Die: the number of deaths
    bool isActive = false;  // an inactive condition is never met
    DESCRIBE(TriggerSet, (), type, value, isActive)
};

/// A set of conditions for an enemy group or an obstacle. Each event that meets at least one of them is counted. After
/// as many such events as there are conditions, a trigger fires. Its name consists of the group's name and the index of
/// this set, for example "Gate T-0".
struct TriggerSetAND {
    std::string id;
    std::vector<TriggerSet> triggerSets;
    bool isActive = false;  // becomes false when the trigger fires, so that it fires only once
    DESCRIBE(TriggerSetAND, (), id, triggerSets, isActive)
};
