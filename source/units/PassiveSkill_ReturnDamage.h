#pragma once

#include "engine/Engine.h"

class EnemyController;
class PlayerController;

/// Hands a share of what its owner suffers back to whoever was near enough to strike.
class PassiveSkill_ReturnDamage : public Behaviour {
public:
    float returnPercentage = 0;  // 1 is all of it

    void ReturnDamageToPlayer(int damage, PlayerController* attacker);
    void ReturnDamageToEnemy(int damage, EnemyController* attacker);

private:
    template <class Attacker>
    int Returned(int damage, const Attacker* attacker) const;

    DESCRIBE(PassiveSkill_ReturnDamage, (), returnPercentage)
};
