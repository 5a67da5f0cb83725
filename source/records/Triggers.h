#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// Despite its name, a single condition, for example that two enemies of a group have died. A list of such conditions,
/// a TriggerSetAND, decides when an event of the stage happens.
struct TriggerSet {
    /// Conditions of the types None and Each_Die are never met.
    NESTED_ENUM(Type, None, Before_Team_Die, After_X_Die, Engaged, Each_Die, OnHit)

    Type type = Type::None;
    int value = 0;          // for After_X_Die: the number of deaths
    bool isActive = false;  // an inactive condition is never met
    DESCRIBE(TriggerSet, (), type, value, isActive)
};

/// Decides when an enemy group or an obstacle fires a trigger, which is a named event of the stage. Each hit, death
/// or similar incident counts if it meets at least one of the conditions in `triggerSets`. The trigger fires when the
/// count reaches the number of conditions. The triggers of the group "Gate" are called "Gate T-0", "Gate T-1" and so
/// on.
struct TriggerSetAND {
    std::string id;
    std::vector<TriggerSet> triggerSets;
    bool isActive = false;  // becomes false when the trigger fires, so that it fires only once
    DESCRIBE(TriggerSetAND, (), id, triggerSets, isActive)
};
