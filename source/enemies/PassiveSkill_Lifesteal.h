#pragma once

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// An enemy that has it is healed by the harm that it does.
class PassiveSkill_Lifesteal : public BaseAbility {
public:
    float lifestealAmt = 0;  // of the damage, from 0 to 1

    void UseSkill(EnemyBlow& blow);
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_Lifesteal, (BaseAbility), lifestealAmt)
};
