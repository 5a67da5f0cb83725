#pragma once

#include <string>

#include "engine/Engine.h"

/// An enemy that has it hurts all units around when it dies, and dies when it reaches its target.
class PassiveSkill_Kamikaze : public Behaviour {
public:
    float effectRadius = 0;
    int damage = 0;
    std::string skillSoundName = "Explosion";

    void UseSkill();

private:
    DESCRIBE(PassiveSkill_Kamikaze, (), effectRadius, damage, skillSoundName)
};
