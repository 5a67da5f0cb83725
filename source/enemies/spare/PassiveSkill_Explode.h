#pragma once

#include <string>

#include "records/AilmentDetail.h"
#include "spells/BaseAbility.h"

/// An enemy's ability: when the enemy dies, the player's characters around it get an ailment, such as poison.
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
