#pragma once

#include "engine/Engine.h"
#include "records/CharacterDetail.h"
#include "records/LevelUp.h"

/// The levels that a unit can reach.
class UpgradeController : public Behaviour {
public:
    std::vector<LevelUp> levelUps;
    /// Returns the upgrade to this level, or null.
    const LevelUp* GetUpgradeByLevel(int level) const;
    /// Sets the value type of all upgrades that have none: `Multi` if they are marked as multipliers, otherwise
    /// `Replace`.
    void UpdateData();

    /// Returns a value after an upgrade. `valueIndex` selects the operand: -1 for the upgrade's single `value`; 0 or 1
    /// for one of its `values`, which change the minimum and the maximum of a range.
    static float UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                    int valueIndex = -1);
    /// Like the overload above, but for whole numbers. The result is rounded, halves to the even number.
    static int UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                  int valueIndex = -1);
    static ValueRange UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                         float multiplier = 1);

    DESCRIBE(UpgradeController, (), levelUps)
};
