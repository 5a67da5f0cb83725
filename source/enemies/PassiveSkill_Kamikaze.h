#pragma once

#include <string>

#include "spells/BaseAbility.h"

/// Makes an enemy hurt all units around it when it dies, and die when it reaches its target.
class PassiveSkill_Kamikaze : public BaseAbility {
public:
    float effectRadius = 0;
    int damage = 0;
    std::string skillSoundName = "Explosion";

    void UseSkill();
    void OnCreated() override;

private:
    DESCRIBE(PassiveSkill_Kamikaze, (BaseAbility), effectRadius, damage, skillSoundName)
};
