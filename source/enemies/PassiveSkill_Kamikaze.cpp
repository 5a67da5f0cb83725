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

/// Called when the enemy dies. Hurts all characters of the player's side around the enemy, even the summoner.
void PassiveSkill_Kamikaze::UseSkill() {
    MainController::PlayAudio_SoundEffect(skillSoundName);
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(effectRadius, object->Position()))
        unit->DecrementHealth(damage);
}
