#include "battlefield/TriggerCounter.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"

TriggerCounter::TriggerCounter(std::string name, std::vector<TriggerSetAND> conditionSets)
    : name_(std::move(name)), conditionSets_(std::move(conditionSets)), metCounts_(conditionSets_.size()) {}

/// Reports an event. A set of conditions counts the events that meet any of them. When there have been as many events
/// as there are conditions, the trigger of this set fires.
void TriggerCounter::CountEvent(TriggerSet::Type eventType,
                                const std::function<bool(const TriggerSet&)>& isConditionMet) {
    const auto isMetByEvent = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == eventType && isConditionMet(condition);
    };
    std::vector<std::string> completedTriggers;  // fired at the end, because a trigger may change anything
    for (std::size_t i = 0; i < conditionSets_.size(); ++i) {
        const std::vector<TriggerSet>& conditions = conditionSets_[i].triggerSets;
        if (!conditionSets_[i].isActive) continue;
        if (metCounts_[i] < conditions.size() && std::ranges::any_of(conditions, isMetByEvent)) ++metCounts_[i];
        if (metCounts_[i] < conditions.size()) continue;
        conditionSets_[i].isActive = false;
        completedTriggers.push_back(name_ + " T-" + std::to_string(i));
    }
    for (const std::string& trigger : completedTriggers) PathPointController::InitiateTriggerEvent(trigger);
}

/// Records a trigger for an enemy group. Returns true if this releases the group, because all triggers of one of its
/// sets have fired. A group without sets waits for a single trigger.
bool CheckGroupRelease(const EnemySpawn& group, const std::string& trigger,
                       std::vector<std::vector<std::string>>& firedTriggers) {
    const auto& triggerSets = group.assignedMultiTriggers;
    if (triggerSets.empty()) return group.assignedTriggerName == trigger;

    firedTriggers.resize(triggerSets.size());
    for (std::size_t i = 0; i < triggerSets.size(); ++i) {
        if (!Helper::Contains(triggerSets[i].triggers, trigger)) continue;
        Helper::AddOnce(firedTriggers[i], trigger);
        if (firedTriggers[i].size() >= triggerSets[i].triggers.size()) return true;
    }
    return false;
}
