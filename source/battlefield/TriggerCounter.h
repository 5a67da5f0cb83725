#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts what happens to an enemy group or an obstacle, such as deaths or hits, and then fires triggers (named events
/// of the stage). A trigger with three conditions fires after three deaths or hits that each meet at least one of these
/// conditions. A trigger without conditions fires after the first death or hit. Each trigger fires only once.
///
/// The triggers are named after their owner: "Gate T-0" is the first trigger of "Gate".
class TriggerCounter {
public:
    TriggerCounter() = default;
    TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets);

    /// Counts one death, hit or similar event, and fires the triggers that have now counted enough of them. A trigger
    /// is a named event of the stage. `isConditionMet` returns whether a condition of a trigger is met at the moment.
    void CountEvent(TriggerSet::Type eventType, const std::function<bool(const TriggerSet&)>& isConditionMet);

private:
    std::string name_;
    std::vector<TriggerSetAND> conditionSets_;
    std::vector<std::size_t> metCounts_;  // for each of `conditionSets_`, the number of deaths or hits counted so far
};

/// Called when `trigger`, a named event of the stage, has fired. Returns true if this ends the wait of the enemy group,
/// so that the group can attack, for example. Some groups wait for several triggers: `firedTriggers` stores which of
/// them have fired so far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
