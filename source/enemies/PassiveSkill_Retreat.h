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
    int amountToSpawn = 0;  // how many enemies it calls; 0: it only rests
    float spawnRadius = 10;
    bool retreatToCurrentPos = false;  // true: the enemy rests where it is; false: it goes back to its spawn position
    float retreatDelay = 3;
    std::string retreatAnim = "Retreat";

    /// Whether the enemy is retreating: it walks to the retreat point or waits there.
    bool IsRunning() const;
    /// Whether the enemy waits at the retreat point.
    bool IsDelaying() const;
    /// Whether the enemy will not retreat again in this life.
    bool SkillUsed() const { return healthConditions.empty(); }
    void SkillUsed(bool isUsed);
    /// Called when the enemy has reached the retreat point. Calls other enemies, but only once for each retreat.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float healthRatio);

    std::vector<float> healthConditions;  // the shares of health at which the enemy will still retreat in this life
    bool hasCalledReinforcements = true;  // whether it has called others in this retreat; true before the first one
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
