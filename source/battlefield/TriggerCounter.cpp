#include "battlefield/TriggerCounter.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"

/// Each entry of `conditionSets` belongs to one trigger, and contains the conditions of this trigger.
TriggerCounter::TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets)
    : name_(std::move(name)), conditionSets_(std::move(conditionSets)), metCounts_(conditionSets_.size()) {}

/// Called for each event, such as a death or a hit. Fires the triggers that have now counted enough events.
///
/// A trigger needs as many events as it has conditions. An event counts if it meets any of these conditions. So a
/// trigger with two conditions also fires if two events meet the first condition, and none meets the second.
void TriggerCounter::CountEvent(TriggerSet::Type eventType,
                                const std::function<bool(const TriggerSet&)>& isConditionMet) {
    const auto isMetByEvent = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == eventType && isConditionMet(condition);
    };
    std::vector<std::string> completedTriggers;  // fired at the end, because a trigger may change anything
    for (std::size_t i = 0; i < conditionSets_.size(); ++i) {
        if (!conditionSets_[i].isActive) continue;  // each trigger fires only once

        const std::vector<TriggerSet>& conditions = conditionSets_[i].triggerSets;
        const std::size_t neededEvents = conditions.size();
        std::size_t& countedEvents = metCounts_[i];
        const bool doesEventCount = countedEvents < neededEvents && std::ranges::any_of(conditions, isMetByEvent);
        if (doesEventCount) ++countedEvents;
        if (countedEvents < neededEvents) continue;

        conditionSets_[i].isActive = false;
        completedTriggers.push_back(name_ + " T-" + std::to_string(i));  // such as "Gate T-0"
    }
    for (const std::string& trigger : completedTriggers) PathPointController::InitiateTriggerEvent(trigger);
}

/// Returns whether `trigger`, which has just fired, ends the wait of the enemy group. If the group waits for several
/// triggers, `firedTriggers` stores those that have fired so far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers) {
    const auto& triggerSets = group.assignedMultiTriggers;
    if (triggerSets.empty()) return group.assignedTriggerName == trigger;

    // The group waits until all triggers of any one set have fired.
    firedTriggers.resize(triggerSets.size());
    for (std::size_t i = 0; i < triggerSets.size(); ++i) {
        if (!Helper::Contains(triggerSets[i].triggers, trigger)) continue;
        Helper::AddOnce(firedTriggers[i], trigger);
        const bool haveAllFired = firedTriggers[i].size() >= triggerSets[i].triggers.size();
        if (haveAllFired) return true;
    }
    return false;
}
