#include "battlefield/RoadVoices.h"

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(RoadVoices);

namespace {
constexpr float SILENCES[] = {3, 7, 5};
}

void RoadVoices::OnFrame() {
    const auto* summoner = SummonerController::Get();
    const bool isQuiet = GameController::GameStarted() && summoner && summoner->IsWalkingWithSummoner() &&
                         EnemyController::activeEnemies.Empty();
    silence = isQuiet ? silence + Time::Delta() : 0;
    if (cues.empty() || silence < SILENCES[heard % std::size(SILENCES)]) return;
    silence = 0;
    MainController::PlayAudio_SoundEffect(cues[heard++ % cues.size()]);
}
