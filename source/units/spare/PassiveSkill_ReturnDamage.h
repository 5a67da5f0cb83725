#pragma once

#include "spells/BaseAbility.h"

struct DamageInfo;

/// An ability of a character. When an attacker damages this character in melee, the attacker takes a share of the
/// damage, too.
class PassiveSkill_ReturnDamage : public BaseAbility {
public:
    float returnPercentage = 0;  // share of the damage that the attacker takes, from 0 to 1

    // `damage` is what the owner has taken. The attacker takes its share of that, but nothing if it attacks from afar.
    void ReturnDamageToPlayer(int damage, PlayerController* attacker);
    void ReturnDamageToEnemy(int damage, EnemyController* attacker);
    void OnCreated() override;

private:
    void OnReceivedDamage(const DamageInfo& received);
    template <class Attacker>
    int ReturnedDamage(int damage, const Attacker* attacker) const;

    DESCRIBE(PassiveSkill_ReturnDamage, (BaseAbility), returnPercentage)
};
