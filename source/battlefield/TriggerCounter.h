#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts events, such as the deaths in an enemy group or the hits on an obstacle, and fires triggers. Each trigger has
/// a set of conditions. With three conditions, it fires after three events that each meet any of them, and then never
/// again. A trigger without conditions fires after the first event of any type.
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

/// Called when a trigger has fired. Returns true if this releases an enemy group: all triggers of one of the sets that
/// the group waits for have now fired. `firedTriggers` stores, for each set, the triggers that have fired so far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
