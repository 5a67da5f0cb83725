#pragma once

#include "spells/BaseAbility.h"

struct DamageInfo;

/// Hands a share of what its owner suffers back to whoever was near enough to strike.
class PassiveSkill_ReturnDamage : public BaseAbility {
public:
    float returnPercentage = 0;  // 1 is all of it

    void ReturnDamageToPlayer(int damage, PlayerController* attacker);
    void ReturnDamageToEnemy(int damage, EnemyController* attacker);
    void OnCreated() override;

private:
    void OnReceivedDamage(const DamageInfo& received);
    template <class Attacker>
    int Returned(int damage, const Attacker* attacker) const;

    DESCRIBE(PassiveSkill_ReturnDamage, (BaseAbility), returnPercentage)
};
