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
    /// Sets the `valueType` of all upgrades that have none yet. It becomes Multi (the upgrade multiplies its stat) if
    /// `isMultiplier` is true, otherwise Replace (the upgrade replaces its stat). Not used yet.
    void UpdateData();

    /// Returns the value of a stat after an upgrade, multiplied by `multiplier`. Set `rangeEnd` only if `value` is one
    /// end of a range, such as a damage of 3 to 7: 0 is the minimum, and 1 is the maximum.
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
