#pragma once

#include "spells/BaseAbility.h"

/// Lets a unit shoot while it walks with the summoner.
class MobileAttackController : public BaseAbility {
public:
    void OnCreated() override;

private:
    void FindEnemyAndAttack(PlayerController* unit);
    static void TakeOnEnemyInRange(PlayerController* unit, const Registry<EnemyController>& enemies);

    DESCRIBE(MobileAttackController, (BaseAbility))
};
