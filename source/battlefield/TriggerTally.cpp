/*
 * Counts events against sets of conditions, fires the trigger of a set once its count is full, and
 * tells whether a fired trigger ends the wait of a group. `met_` runs parallel to `sets_`, while
 * the progress of a group is kept in the caller's list.
 */
#include "battlefield/TriggerTally.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"

TriggerTally::TriggerTally(std::string name, std::vector<TriggerSetAND> sets)
    : name_(std::move(name)), sets_(std::move(sets)), met_(sets_.size()) {}

void TriggerTally::Count(TriggerSet::Type happened, const std::function<bool(const TriggerSet&)>& holds) {
    const auto isMet = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == happened && holds(condition);
    };
    std::vector<std::string> fired;  // fired at the end, because a trigger may change anything
    for (std::size_t i = 0; i < sets_.size(); ++i) {
        const std::vector<TriggerSet>& conditions = sets_[i].triggerSets;
        if (!sets_[i].isActive) continue;
        // An event adds at most 1, however many conditions it meets. Three conditions need three
        // events; with none, 0 < 0 is false and the set fires at once.
        if (met_[i] < conditions.size() && std::ranges::any_of(conditions, isMet)) ++met_[i];
        if (met_[i] < conditions.size()) continue;
        // Switched off before anything fires, so a nested call cannot fire this set again.
        sets_[i].isActive = false;
        fired.push_back(name_ + " T-" + std::to_string(i));
    }
    for (const std::string& trigger : fired) PathPointController::InitiateTriggerEvent(trigger);
}

bool ReleasesGroup(const EnemySpawn& group, const std::string& trigger, std::vector<std::vector<std::string>>& fired) {
    const auto& sets = group.assignedMultiTriggers;
    if (sets.empty()) return group.assignedTriggerName == trigger;

    fired.resize(sets.size());
    for (std::size_t i = 0; i < sets.size(); ++i) {
        if (!Helper::Contains(sets[i].triggers, trigger)) continue;
        // A trigger that fires twice must not count twice towards the size below.
        Helper::AddOnce(fired[i], trigger);
        if (fired[i].size() >= sets[i].triggers.size()) return true;
    }
    return false;
}
