#pragma once

#include <string>
#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// Makes a wounded enemy retreat, call other enemies, and return after a while.
class PassiveSkill_Retreat : public BaseAbility {
public:
    /// The enemy retreats each time its health falls below one of these shares, from 0 to 1.
    std::vector<float> healthConditionsForSkill;
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;  // 0: the enemy only rests
    float spawnRadius = 10;
    bool retreatToCurrentPos = false;  // if false, the enemy retreats to its spawn position
    float retreatDelay = 3;
    std::string retreatAnim = "Retreat";

    /// Whether the enemy walks to the retreat point or waits there. `IsDelaying` is only true while it waits.
    bool IsRunning() const;
    bool IsDelaying() const;
    /// Whether the enemy will not retreat again in this life.
    bool SkillUsed() const { return healthConditions.empty(); }
    void SkillUsed(bool isUsed);
    /// Called when the enemy is at the retreat point. Calls other enemies, once for each retreat.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float healthRatio);

    std::vector<float> healthConditions;  // the shares of health that are left for this life
    bool hasCalledReinforcements = true;  // reinforcements have been called since the last retreat
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
