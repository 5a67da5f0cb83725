#pragma once

#include <string>

#include "records/AilmentDetail.h"
#include "spells/BaseAbility.h"

/// Gives the units around an enemy an ailment when the enemy dies.
class PassiveSkill_Explode : public BaseAbility {
public:
    float affectRadius = 0;
    AilmentDetail ailmentToCause;
    std::string explodeSoundName;

    void UseSkill();
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_Explode, (BaseAbility), affectRadius, ailmentToCause, explodeSoundName)
};
