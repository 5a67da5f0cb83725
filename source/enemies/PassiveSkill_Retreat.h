#pragma once

#include <string>
#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// Makes a wounded enemy retreat, call other enemies, and return after a while.
class PassiveSkill_Retreat : public BaseAbility {
public:
    /// The enemy retreats if it is hurt in a fight and its health is then below one of these values. The values are
    /// fractions of the full health, from 0 to 1. Each value causes only one retreat.
    std::vector<float> healthConditionsForSkill;
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;  // how many other enemies appear to help the retreating enemy; may be 0
    float spawnRadius = 10;
    /// If true, the enemy stays where it is during its retreat. If false, it walks back to its spawn position.
    bool retreatToCurrentPos = false;
    float retreatDelay = 3;  // seconds of rest before the enemy returns to the fight
    std::string retreatAnim = "Retreat";

    /// Whether the enemy is retreating. This includes its rest before it returns to the fight.
    bool IsRunning() const;
    /// Whether the enemy rests at the end of its retreat, before it returns to the fight.
    bool IsDelaying() const;
    /// Returns true if the enemy will not retreat any more.
    bool SkillUsed() const { return healthConditions.empty(); }
    /// If `isUsed` is true, prevents all further retreats. If false, makes all retreats possible again.
    void SkillUsed(bool isUsed);
    /// Called when the enemy has reached `spawnPos`, the end of its retreat. Lets other enemies appear there to help
    /// it, but only once in each retreat. After `retreatDelay` seconds, the enemy returns to the fight.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float healthRatio);

    std::vector<float> healthConditions;  // values of health (0 to 1) that can still cause a retreat
    bool hasCalledReinforcements = true;  // false from the start of a retreat until its end is reached
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
