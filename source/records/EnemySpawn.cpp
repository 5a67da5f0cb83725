/*
 * Answers questions about an enemy group from its own lists, without changing the group.
 */
#include "records/EnemySpawn.h"

#include <algorithm>

int EnemySpawn::TotalSpawnCount() const {
    int count = 0;
    for (const MultipleSpawn& members : multipleSpawns) count += members.amount;
    return count;
}

bool EnemySpawn::MultiSpawnHasClass(EnemyClassType classType) const {
    return std::ranges::find(multipleSpawns, classType, &MultipleSpawn::classType) != multipleSpawns.end();
}

bool EnemySpawn::MatchTriggers(const std::set<std::string>& firedTriggers) const {
    const auto hasFired = [&](const std::string& trigger) { return firedTriggers.contains(trigger); };
    // One entry in `assignedMultiTriggers`, even an empty set, is enough for the single name to be
    // ignored.
    if (assignedMultiTriggers.empty()) return !assignedTriggerName.empty() && hasFired(assignedTriggerName);
    return std::ranges::any_of(assignedMultiTriggers, [&](const MultiTriggers& triggerSet) {
        // `all_of` is true for an empty list, so the check stops an empty set from matching.
        return !triggerSet.triggers.empty() && std::ranges::all_of(triggerSet.triggers, hasFired);
    });
}
