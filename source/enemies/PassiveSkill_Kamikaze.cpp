#include "enemies/PassiveSkill_Kamikaze.h"

#include "battlefield/BattleQueries.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Kamikaze);

void PassiveSkill_Kamikaze::OnCreated() {
    Enemy()->blowsItselfUp = true;
    Enemy()->onUseDeathSkills.Add(this, &PassiveSkill_Kamikaze::UseSkill);
}

/// Hurts all units around the enemy. Called when it dies.
void PassiveSkill_Kamikaze::UseSkill() {
    MainController::PlayAudio_SoundEffect(skillSoundName);
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(effectRadius, object->Position()))
        unit->DecrementHealth(damage);
}
