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
    /// Sets the value type of all upgrades that have none.
    void UpdateData();

    /// Returns a value after an upgrade. If the upgrade contains a range, `valueIndex` selects its lower (0) or upper
    /// value (1).
    static float UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                    int valueIndex = -1);
    /// Rounds the result; halves are rounded to the even number.
    static int UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                  int valueIndex = -1);
    static ValueRange UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                         float multiplier = 1);

    DESCRIBE(UpgradeController, (), levelUps)
};
