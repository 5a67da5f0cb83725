#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts events, such as the deaths in an enemy group or the hits on an obstacle, and then fires triggers (named
/// events of the stage). Each trigger has a list of conditions. An event counts for the trigger if it meets any of
/// them. The trigger fires once, when as many events have counted as the list has conditions. If the list is empty, the
/// first event fires the trigger.
///
/// The triggers are named after their owner: "Gate T-0" is the first trigger of "Gate".
class TriggerCounter {
public:
    TriggerCounter() = default;
    TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets);

    /// Counts an event of this type, and fires the triggers that have now counted enough events. `isConditionMet`
    /// returns whether a condition is met at the moment.
    void CountEvent(TriggerSet::Type eventType, const std::function<bool(const TriggerSet&)>& isConditionMet);

private:
    std::string name_;
    std::vector<TriggerSetAND> conditionSets_;
    std::vector<std::size_t> metCounts_;  // for each trigger, the number of events counted so far
};

/// Called when `trigger` has fired. Returns whether this ends the wait of the enemy group, so that the group can
/// attack, for example. If the group waits for several triggers, `firedTriggers` stores which of them have fired so
/// far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers);
