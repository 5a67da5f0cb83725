#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// One condition of a TriggerSetAND: what must happen to an enemy group or an obstacle in a fight.
struct TriggerSet {
    NESTED_ENUM(Type, None, Before_Team_Die, After_X_Die, Engaged, Each_Die, OnHit)

    Type type = Type::None;
    int value = 0;          // number of deaths for After_X_Die
    bool isActive = false;  // an inactive condition is never met
    DESCRIBE(TriggerSet, (), type, value, isActive)
};

/// A set of conditions, all of which must be met. Then the trigger "<name> T-<index of this set>" fires, for example
/// "Gate T-0".
struct TriggerSetAND {
    std::string id;
    std::vector<TriggerSet> triggerSets;
    bool isActive = false;  // set to false when the trigger fires
    DESCRIBE(TriggerSetAND, (), id, triggerSets, isActive)
};
