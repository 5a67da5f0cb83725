#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// Something that happens to a group or an obstacle in a fight.
struct TriggerSet {
    NESTED_ENUM(Type, None, Before_Team_Die, After_X_Die, Engaged, Each_Die, OnHit)

    Type type = Type::None;
    int value = 0;          // how many of After_X_Die
    bool isActive = false;  // what is not active never happens
    DESCRIBE(TriggerSet, (), type, value, isActive)
};

/// Once all of them have happened, the trigger "name T-0" fires, with the number of this set.
struct TriggerSetAND {
    std::string id;
    std::vector<TriggerSet> triggerSets;
    bool isActive = false;  // falls when it fires
    DESCRIBE(TriggerSetAND, (), id, triggerSets, isActive)
};
