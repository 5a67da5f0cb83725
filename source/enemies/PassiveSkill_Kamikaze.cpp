#include "enemies/PassiveSkill_Kamikaze.h"

#include "battlefield/BattleQueries.h"
#include "core/MainController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Kamikaze);

void PassiveSkill_Kamikaze::UseSkill() {
    MainController::PlayAudio_SoundEffect(skillSoundName);
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(effectRadius, object->Position()))
        unit->DecrementHealth(damage);
}
