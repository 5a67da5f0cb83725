#pragma once

#include "engine/Engine.h"
#include "records/CharacterDetail.h"
#include "records/LevelUp.h"

/// The levels that a unit can reach.
class UpgradeController : public Behaviour {
public:
    std::vector<LevelUp> levelUps;
    /// The first entry for that level, or none.
    const LevelUp* GetUpgradeByLevel(int level) const;
    /// Says of each upgrade that leaves it open what it does to a value.
    void UpdateData();

    /// What an upgrade makes of a value; of a range, `end` says whether it is the lower (0) or the upper one (1).
    static float UpgradeChangeValue(float value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                    int end = -1);
    /// Whole numbers stay whole; halves become even.
    static int UpgradeChangeValue(int value, const LevelUp::UpgradeSetting& setting, float multiplier = 1,
                                  int end = -1);
    static ValueRange UpgradeChangeValue(ValueRange range, const LevelUp::UpgradeSetting& setting,
                                         float multiplier = 1);

    DESCRIBE(UpgradeController, (), levelUps)
};
