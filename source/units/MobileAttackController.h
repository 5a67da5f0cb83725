#pragma once

#include "engine/Engine.h"

class EnemyController;
class PlayerController;

/// Lets a unit shoot from its slot while it walks with the summoner.
class MobileAttackController : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void FindEnemyAndAttack(PlayerController* unit);
    static void FindEnemy(PlayerController* unit, const Registry<EnemyController>& enemies);

    DESCRIBE(MobileAttackController, ())
};
