#pragma once

#include "spells/BaseAbility.h"

struct DamageInfo;

/// When a character attacks the owner in melee, that character takes a share of the damage, too.
class PassiveSkill_ReturnDamage : public BaseAbility {
public:
    float returnPercentage = 0;  // share of the damage; 1: all of it

    void ReturnDamageToPlayer(int damage, PlayerController* attacker);
    void ReturnDamageToEnemy(int damage, EnemyController* attacker);
    void OnCreated() override;

private:
    void OnReceivedDamage(const DamageInfo& received);
    template <class Attacker>
    int ReturnedDamage(int damage, const Attacker* attacker) const;

    DESCRIBE(PassiveSkill_ReturnDamage, (BaseAbility), returnPercentage)
};
