/*
 * Counts events towards sets of conditions and fires a stage trigger once a set's count reaches
 * its number of conditions.
 */
#include "enemies/TriggerTally.h"

#include <algorithm>

#include "battlefield/PathPointController.h"

TriggerTally::TriggerTally(std::string name, std::vector<TriggerSetAND> sets)
    : name_(std::move(name)), sets_(std::move(sets)), met_(sets_.size()) {}

void TriggerTally::Count(TriggerSet::Type happened, const std::function<bool(const TriggerSet&)>& holds) {
    const auto isMet = [&](const TriggerSet& condition) {
        return condition.isActive && condition.type == happened && holds(condition);
    };
    std::vector<std::string> fired;  // at the end, since a trigger may bring about anything
    for (std::size_t i = 0; i < sets_.size(); ++i) {
        if (!sets_[i].isActive) continue;
        const std::vector<TriggerSet>& conditions = sets_[i].triggerSets;
        // One call adds at most 1, even if several conditions match.
        if (met_[i] < conditions.size() && std::ranges::any_of(conditions, isMet)) ++met_[i];
        // A set without conditions gets past this at 0, so it fires on the first call.
        if (met_[i] < conditions.size()) continue;
        // Keeps later calls, including any that a trigger causes, from firing this set again.
        sets_[i].isActive = false;
        fired.push_back(name_ + " T-" + std::to_string(i));
    }
    for (const std::string& trigger : fired) PathPointController::InitiateTriggerEvent(trigger);
}
