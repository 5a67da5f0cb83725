#include "battlefield/TriggerCounter.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"

TriggerCounter::TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets)
    : name_(std::move(name)), conditionSets_(std::move(conditionSets)), metCounts_(conditionSets_.size()) {}

/// Counts an event, such as a death, for each trigger that has a condition for the event. A trigger with three
/// conditions fires after three events, even if all three meet the same condition.
void TriggerCounter::CountEvent(TriggerSet::Type eventType,
                                const std::function<bool(const TriggerSet&)>& isConditionMet) {
    const auto isMetByEvent = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == eventType && isConditionMet(condition);
    };
    std::vector<std::string> completedTriggers;  // fired at the end, because a trigger may change anything
    for (std::size_t i = 0; i < conditionSets_.size(); ++i) {
        const std::vector<TriggerSet>& conditions = conditionSets_[i].triggerSets;
        if (!conditionSets_[i].isActive) continue;

        const std::size_t neededEvents = conditions.size();
        const bool doesEventCount = metCounts_[i] < neededEvents && std::ranges::any_of(conditions, isMetByEvent);
        if (doesEventCount) ++metCounts_[i];
        if (metCounts_[i] < neededEvents) continue;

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
