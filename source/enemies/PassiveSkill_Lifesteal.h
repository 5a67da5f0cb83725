#pragma once

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Heals an enemy by a share of the damage that it deals.
class PassiveSkill_Lifesteal : public BaseAbility {
public:
    float lifestealAmt = 0;  // share of the damage, from 0 to 1

    void UseSkill(EnemyBlow& blow);
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_Lifesteal, (BaseAbility), lifestealAmt)
};
