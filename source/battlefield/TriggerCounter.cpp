#include "battlefield/TriggerCounter.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"

TriggerCounter::TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets)
    : name_(std::move(name)), conditionSets_(std::move(conditionSets)), metCounts_(conditionSets_.size()) {}

/// Called for each event, such as a death. An event counts for a trigger if it meets any of the trigger's conditions.
/// The trigger fires when it has counted as many events as it has conditions.
void TriggerCounter::CountEvent(TriggerSet::Type eventType,
                                const std::function<bool(const TriggerSet&)>& isConditionMet) {
    const auto isMetByEvent = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == eventType && isConditionMet(condition);
    };
    std::vector<std::string> completedTriggers;  // fired at the end, because a trigger may change anything
    for (std::size_t i = 0; i < conditionSets_.size(); ++i) {
        const std::vector<TriggerSet>& conditions = conditionSets_[i].triggerSets;
        if (!conditionSets_[i].isActive) continue;
        const std::size_t neededCount = conditions.size();
        if (metCounts_[i] < neededCount && std::ranges::any_of(conditions, isMetByEvent)) ++metCounts_[i];
        if (metCounts_[i] < neededCount) continue;
        conditionSets_[i].isActive = false;
        completedTriggers.push_back(name_ + " T-" + std::to_string(i));  // such as "Gate T-0"
    }
    for (const std::string& trigger : completedTriggers) PathPointController::InitiateTriggerEvent(trigger);
}

/// Called when a trigger has fired. Returns true if this releases the enemy group. A group waits for a single trigger,
/// or until all triggers of one of several sets have fired. The caller keeps `firedTriggers` for this group: for each
/// set, the triggers that have fired so far.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers) {
    const auto& triggerSets = group.assignedMultiTriggers;
    if (triggerSets.empty()) return group.assignedTriggerName == trigger;

    firedTriggers.resize(triggerSets.size());
    for (std::size_t i = 0; i < triggerSets.size(); ++i) {
        if (!Helper::Contains(triggerSets[i].triggers, trigger)) continue;
        Helper::AddOnce(firedTriggers[i], trigger);
        const bool haveAllFired = firedTriggers[i].size() >= triggerSets[i].triggers.size();
        if (haveAllFired) return true;
    }
    return false;
}
