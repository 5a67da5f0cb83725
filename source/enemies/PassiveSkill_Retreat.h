#pragma once

#include <string>
#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// A wounded enemy that has it draws back, calls others, and returns after a while.
class PassiveSkill_Retreat : public BaseAbility {
public:
    std::vector<float> healthConditionsForSkill;  // what must be left of its health, from 0 to 1; each works once
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;  // 0: it only rests
    float spawnRadius = 10;
    bool retreatToCurrentPos = false;  // otherwise to where it came from
    float retreatDelay = 3;
    std::string retreatAnim = "Retreat";

    /// It is on its way, or there.
    bool IsRunning() const;
    bool IsDelaying() const;
    /// It does not retreat any more in this life.
    bool SkillUsed() const { return healthConditions.empty(); }
    void SkillUsed(bool isUsed);
    /// It has arrived.
    void CallReinforcement(vec3 spawnPos);

    void OnCreated() override;
    void OnEnabled() override { SkillUsed(false); }

private:
    void OnDecrementHealth(float left);

    std::vector<float> healthConditions;  // that are left in this life
    bool hasCalled = true;                // since it has drawn back
    DESCRIBE(PassiveSkill_Retreat, (BaseAbility), healthConditionsForSkill, enemyClass, amountToSpawn, spawnRadius,
             retreatToCurrentPos, retreatDelay, retreatAnim)
};
