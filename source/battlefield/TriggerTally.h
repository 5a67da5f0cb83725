#pragma once

#include <functional>
#include <string>
#include <vector>

#include "records/Triggers.h"

struct EnemySpawn;

/// Counts what has happened of the conditions under which a group, an obstacle or a reinforcer fires its triggers:
/// "Gate T-0" for the first set of them, each once. A condition may hold several times, and then counts as often.
/// A set without conditions is met by whatever happens first.
class TriggerTally {
public:
    TriggerTally() = default;
    TriggerTally(std::string name, std::vector<TriggerSetAND> sets);

    /// Something has happened; `holds` tells whether a condition of that type is met by now.
    void Count(TriggerSet::Type happened, const std::function<bool(const TriggerSet&)>& holds);

private:
    std::string name_;
    std::vector<TriggerSetAND> sets_;
    std::vector<std::size_t> met_;  // conditions of each set
};

/// Whether a trigger releases a group. Some release it only together: `fired` remembers those of each set.
bool ReleasesGroup(const EnemySpawn& group, const std::string& trigger, std::vector<std::vector<std::string>>& fired);
