#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts the conditions that have been met for the triggers of a group, an obstacle or a reinforcer. When all
/// conditions of a set are met, its trigger fires once: "Gate T-0" for the first set of "Gate". A condition that is met
/// several times counts each time. A set without conditions fires at the first event of any type.
class TriggerTally {
public:
    TriggerTally() = default;
    TriggerTally(std::string name, std::vector<TriggerSetAND> sets);

    /// Reports an event of this type. `holds` tells whether a condition of that type is now met.
    void Count(TriggerSet::Type happened, const std::function<bool(const TriggerSet&)>& holds);

private:
    std::string name_;
    std::vector<TriggerSetAND> sets_;
    std::vector<std::size_t> met_;  // number of met conditions for each set
};

/// Whether a trigger releases a group. Some groups need several triggers; `fired` remembers them for each set.
bool ReleasesGroup(const EnemySpawn& group, const std::string& trigger, std::vector<std::vector<std::string>>& fired);
