#pragma once

#include <string>
#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// Makes a wounded enemy retreat, call other enemies, and return after a while.
class PassiveSkill_Retreat : public BaseAbility {
public:
    std::vector<float> healthConditionsForSkill;  // retreats below these shares of health, once for each
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;  // 0: the enemy only rests
    float spawnRadius = 10;
    bool retreatToCurrentPos = false;  // stays where it is; if false, it goes to its spawn position
    float retreatDelay = 3;
    std::string retreatAnim = "Retreat";

    /// Whether the enemy is retreating or waits at the retreat point. IsDelaying is only true while it waits there.
    bool IsRunning() const;
    bool IsDelaying() const;
    /// Whether the enemy will not retreat again in this life.
    bool SkillUsed() const { return healthConditions.empty(); }
    void SkillUsed(bool isUsed);
    /// Called when the enemy has reached the retreat point.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float healthRatio);

    std::vector<float> healthConditions;  // the values that are left in this life
    bool hasCalledReinforcements = true;  // reinforcements have been called since the last retreat
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
