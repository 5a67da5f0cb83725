/*
 * Listens to the enemy's blows and turns their damage into health.
 */
#include "enemies/PassiveSkill_Lifesteal.h"

#include "core/Helper.h"
#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Lifesteal);

void PassiveSkill_Lifesteal::OnCreated() { Enemy()->onBlow.Add(this, &PassiveSkill_Lifesteal::UseSkill); }

void PassiveSkill_Lifesteal::UseSkill(EnemyBlow& blow) {
    // A share of 0.25 turns 40 damage into 10 health.
    if (blow.damage > 0) Enemy()->IncrementHealth(Helper::round(lifestealAmt * static_cast<float>(blow.damage)));
}
