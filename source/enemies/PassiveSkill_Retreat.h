#pragma once

#include <string>
#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// Makes a wounded enemy retreat, call other enemies, and return after a while.
class PassiveSkill_Retreat : public BaseAbility {
public:
    /// Limits of health, as fractions of the full health from 0 to 1. Each limit makes the enemy retreat once, when it
    /// is hurt in a fight and its health is then below this limit.
    std::vector<float> healthConditionsForSkill;
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;  // how many other enemies are called to the retreat point; may be 0
    float spawnRadius = 10;
    bool retreatToCurrentPos = false;  // true: the enemy rests where it is; false: it goes back to its spawn position
    float retreatDelay = 3;
    std::string retreatAnim = "Retreat";

    /// Whether the enemy is retreating: it walks to the retreat point or waits there.
    bool IsRunning() const;
    /// Whether the enemy waits at the retreat point.
    bool IsDelaying() const;
    /// Returns true if the enemy will not retreat any more.
    bool SkillUsed() const { return healthConditions.empty(); }
    /// If `isUsed` is true, prevents all further retreats. If false, makes all retreats possible again.
    void SkillUsed(bool isUsed);
    /// Called when the enemy has reached the retreat point. Calls other enemies, but only once for each retreat.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float healthRatio);

    std::vector<float> healthConditions;  // the limits in `healthConditionsForSkill` that can still cause a retreat
    bool hasCalledReinforcements = true;  // false while the current retreat can still call other enemies
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
