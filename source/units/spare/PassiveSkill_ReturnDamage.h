#pragma once

#include "spells/BaseAbility.h"

struct DamageInfo;

/// Returns a share of the damage that its owner takes to an attacker in melee range.
class PassiveSkill_ReturnDamage : public BaseAbility {
public:
    float returnPercentage = 0;  // 1: all damage

    void ReturnDamageToPlayer(int damage, PlayerController* attacker);
    void ReturnDamageToEnemy(int damage, EnemyController* attacker);
    void OnCreated() override;

private:
    void OnReceivedDamage(const DamageInfo& received);
    template <class Attacker>
    int Returned(int damage, const Attacker* attacker) const;

    DESCRIBE(PassiveSkill_ReturnDamage, (BaseAbility), returnPercentage)
};
