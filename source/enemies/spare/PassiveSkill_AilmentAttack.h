#pragma once

#include "records/AilmentDetail.h"
#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Makes every attack of an enemy cause an ailment, such as poison, unless the attack already causes one.
class PassiveSkill_AilmentAttack : public BaseAbility {
public:
    AilmentDetail ailmentToCause;
    Unread<float> chance;

    void UseSkill(EnemyBlow& blow);
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_AilmentAttack, (BaseAbility), ailmentToCause, chance)
};
