#pragma once

#include <string>

#include "engine/Engine.h"
#include "records/AilmentDetail.h"

/// An enemy that has it gives units around an ailment when it dies.
class PassiveSkill_Explode : public Behaviour {
public:
    float affectRadius = 0;
    AilmentDetail ailmentToCause;
    std::string explodeSoundName;

    void UseSkill();

private:
    DESCRIBE(PassiveSkill_Explode, (), affectRadius, ailmentToCause, explodeSoundName)
};
