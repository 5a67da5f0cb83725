#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Fires the triggers of an enemy group, an obstacle or a reinforcer. Each trigger has a set of conditions and fires
/// once. It counts the events that meet one of its conditions, and fires when there are as many of them as conditions.
/// So the same condition can count several times. A set without conditions fires at the first event of any type.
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

/// Whether a trigger releases an enemy group. A group can have sets of triggers. It is released when all triggers of
/// one set have fired; `firedTriggers` remembers for each set which ones have.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
