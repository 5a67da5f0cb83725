#pragma once

#include "engine/Engine.h"
#include "records/AilmentDetail.h"

class EnemyController;
class PlayerController;

/// Every blow of an enemy that has it causes an ailment.
class PassiveSkill_AilmentAttack : public Behaviour {
public:
    AilmentDetail ailmentToCause;

    /// Nothing for a caller without the skill.
    static void UseSkill(EnemyController* caller, PlayerController* target);
    void OnCreated() override;

private:
    Ref<EnemyController> enemyCont;
    static Registry<PassiveSkill_AilmentAttack> ailmentAttackers;
    DESCRIBE(PassiveSkill_AilmentAttack, (), ailmentToCause)
};
