#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseAbility.h"

/// An enemy's ability: when the enemy dies, smaller enemies appear in its place.
class PassiveSkill_Multiply : public BaseAbility {
public:
    EnemyClassType enemyClass{};
    int amountToSpawn = 1;
    /// Whether the enemies that replace this one give mana and experience when they die.
    bool multiplyHasMana = false;

    void OnCreated() override;

private:
    void OnDead(Object* enemy);

    DESCRIBE(PassiveSkill_Multiply, (BaseAbility), enemyClass, amountToSpawn, multiplyHasMana)
};
