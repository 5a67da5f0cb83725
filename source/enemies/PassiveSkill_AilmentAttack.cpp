/*
 * Keeps all skills of this kind in one shared registry, where a static call finds the attacker's
 * skill and passes its ailment to the target.
 */
#include "enemies/PassiveSkill_AilmentAttack.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_AilmentAttack);

Registry<PassiveSkill_AilmentAttack> PassiveSkill_AilmentAttack::ailmentAttackers;

void PassiveSkill_AilmentAttack::OnCreated() {
    enemyCont = object->GetBelow<EnemyController>(Inactive::Include);
    ailmentAttackers.Join(this);
}

void PassiveSkill_AilmentAttack::UseSkill(EnemyController* caller, PlayerController* target) {
    for (const PassiveSkill_AilmentAttack* skill : ailmentAttackers.All()) {
        const AilmentDetail& ailment = skill->ailmentToCause;
        // An ailment of type `Normal` causes nothing, and the search goes on. The first other
        // match ends it.
        if (skill->enemyCont != caller || ailment.ailmentType == StatusAilment::Normal) continue;
        return target->SetStatusAilment(ailment.ailmentType, &ailment);
    }
}
