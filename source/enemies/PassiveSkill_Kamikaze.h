#pragma once

#include <string>

#include "spells/BaseAbility.h"

/// An enemy that has it hurts all units around when it dies, and dies when it reaches its target.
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
