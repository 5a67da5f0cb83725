#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// Where an enemy that has it falls, smaller ones get up.
class PassiveSkill_Multiply : public BaseAbility {
public:
    EnemyClassType enemyClass{};
    int amountToSpawn = 1;
    bool multiplyHasMana = false;  // they give mana and experience, too

    void OnCreated() override;

private:
    void OnDead(Object* enemy);

    DESCRIBE(PassiveSkill_Multiply, (BaseAbility), enemyClass, amountToSpawn, multiplyHasMana)
};
