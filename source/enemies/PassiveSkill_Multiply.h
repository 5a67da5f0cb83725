#pragma once

#include "core/CachedTransformObject.h"
#include "records/EnemyClassType.h"

class EnemyController;

/// Where an enemy that has it falls, smaller ones get up.
class PassiveSkill_Multiply : public CachedTransformObject {
public:
    EnemyClassType enemyClass = EnemyClassType::Dire_Wolf;
    int amountToSpawn = 1;
    bool multiplyHasMana = false;  // they give mana and experience, too

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnDead(Object* enemy);

    Ref<EnemyController> enemyCont;
    DESCRIBE(PassiveSkill_Multiply, (CachedTransformObject), enemyClass, amountToSpawn, multiplyHasMana)
};
