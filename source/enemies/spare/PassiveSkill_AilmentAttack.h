#pragma once

#include "records/AilmentDetail.h"
#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Every blow of an enemy that has it causes an ailment, unless it causes one already.
class PassiveSkill_AilmentAttack : public BaseAbility {
public:
    AilmentDetail ailmentToCause;
    Unread<float> chance;

    void UseSkill(EnemyBlow& blow);
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_AilmentAttack, (BaseAbility), ailmentToCause, chance)
};
