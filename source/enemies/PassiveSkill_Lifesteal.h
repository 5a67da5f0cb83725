#pragma once

#include "engine/Engine.h"

class EnemyController;

/// An enemy that has it is healed by the harm that it does.
class PassiveSkill_Lifesteal : public Behaviour {
public:
    float lifestealAmt = 0;  // of the damage, from 0 to 1

    /// Nothing for a caller without the skill.
    static void UseSkill(EnemyController* caller, int damage);
    void OnCreated() override;

private:
    Ref<EnemyController> enemyCont;
    static Registry<PassiveSkill_Lifesteal> lifestealers;
    DESCRIBE(PassiveSkill_Lifesteal, (), lifestealAmt)
};
