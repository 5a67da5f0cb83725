#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Fires the triggers of an enemy group, an obstacle or a reinforcer. Each trigger has a set of conditions and fires
/// once. It counts the events that meet any of its conditions, and fires when there have been as many events as there
/// are conditions. With two conditions, for example, two deaths are enough, even if both meet the first condition. A
/// set without conditions fires at the first event of any type.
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
    std::vector<std::size_t> metCounts_;  // for each set, the number of events that have met a condition
};

/// Records a trigger for an enemy group, and returns true if this releases the group. A group can have sets of
/// triggers. It is released when all triggers of one set have fired. `firedTriggers` stores for each set which ones
/// have.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
