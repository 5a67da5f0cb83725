#include "enemies/PassiveSkill_Lifesteal.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Lifesteal);

Registry<PassiveSkill_Lifesteal> PassiveSkill_Lifesteal::lifestealers;

void PassiveSkill_Lifesteal::OnCreated() {
    enemyCont = object->GetBelow<EnemyController>(Inactive::Include);
    lifestealers.Join(this);
}

void PassiveSkill_Lifesteal::UseSkill(EnemyController* caller, int damage) {
    if (damage <= 0) return;
    for (const PassiveSkill_Lifesteal* skill : lifestealers.All()) {
        if (skill->enemyCont != caller || skill->lifestealAmt <= 0) continue;
        return caller->IncrementHealth(Helper::round(skill->lifestealAmt * static_cast<float>(damage)));
    }
}
