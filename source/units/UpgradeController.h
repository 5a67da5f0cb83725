#pragma once

#include "engine/Engine.h"
#include "records/CharacterDetail.h"
#include "records/LevelUp.h"

/// The levels that a unit can reach, and what it gains at each of them.
class UpgradeController : public Behaviour {
public:
    std::vector<LevelUp> levelUps;
    /// Returns what the unit gains when it reaches this level. Returns null if it has no such level.
    const LevelUp* GetUpgradeByLevel(int level) const;
    /// Sets how each upgrade without a `valueType` changes its stat: it multiplies the stat if `isMultiplier` is set,
    /// otherwise it replaces the stat.
    void UpdateData();

    /// Applies an upgrade to a stat and returns the new value, multiplied by `multiplier`. If the stat is one end of a
    /// range, `rangeEnd` is 0 for the minimum or 1 for the maximum. Otherwise it is -1.
    static float UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                    int rangeEnd = -1);
    /// Applies an upgrade to a whole number. The result is rounded, and a half goes to the even number: 2.5 becomes 2,
    /// and 3.5 becomes 4.
    static int UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                  int rangeEnd = -1);
    /// Applies an upgrade to both ends of a range.
    static ValueRange UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                         float multiplier = 1);

    DESCRIBE(UpgradeController, (), levelUps)
};
