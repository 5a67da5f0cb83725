/*
 * Hooks into the enemy's blow event and fills in the ailment of blows that carry none.
 */
#include "enemies/spare/PassiveSkill_AilmentAttack.h"

#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_AilmentAttack);

void PassiveSkill_AilmentAttack::OnCreated() { Enemy()->onBlow.Add(this, &PassiveSkill_AilmentAttack::UseSkill); }

void PassiveSkill_AilmentAttack::UseSkill(EnemyBlow& blow) {
    // An ailment that the blow already has stays.
    if (blow.ailment.ailmentType == StatusAilment::Normal) blow.ailment = ailmentToCause;
}
