#pragma once

#include <string>

#include "spells/BaseAbility.h"

/// Makes an enemy blow itself up when it reaches the summoner, the player's main character. The enemy's death, whatever
/// its cause, hurts her and her units if they are near.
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
