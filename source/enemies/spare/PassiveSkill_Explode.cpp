#include "enemies/spare/PassiveSkill_Explode.h"

#include "battlefield/BattleQueries.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Explode);

void PassiveSkill_Explode::OnCreated() { Enemy()->onUseDeathSkills.Add(this, &PassiveSkill_Explode::UseSkill); }

/// Called when the enemy dies. Gives the characters of the player's side around the enemy an ailment.
void PassiveSkill_Explode::UseSkill() {
    MainController::PlayAudio_SoundEffect(explodeSoundName);
    if (ailmentToCause.ailmentType == StatusAilment::Normal) return;  // Normal: no ailment
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(affectRadius, object->Position()))
        unit->SetStatusAilment(ailmentToCause.ailmentType, &ailmentToCause);
}
