#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts events, such as the deaths in an enemy group or the hits on an obstacle, and fires triggers. Each trigger has
/// a set of conditions. An event counts if it meets any of them. A trigger with three conditions fires after three such
/// events, and only once. A trigger without conditions fires after the first event.
///
/// The triggers are named after their owner: "Gate T-0" belongs to the first set of conditions of "Gate".
class TriggerCounter {
public:
    TriggerCounter() = default;
    TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets);

    /// Reports that an event of this type has happened. `isConditionMet` returns whether a condition of this type is
    /// met now.
    void CountEvent(TriggerSet::Type eventType, const std::function<bool(const TriggerSet&)>& isConditionMet);

private:
    std::string name_;
    std::vector<TriggerSetAND> conditionSets_;
    std::vector<std::size_t> metCounts_;  // for each set, the number of events that met one of its conditions
};

/// Called when a trigger has fired. Returns true if the enemy group may now appear. A group can wait for several
/// triggers. `firedTriggers` stores which of them have fired so far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
