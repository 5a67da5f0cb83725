/*
 * Counts the seconds of quiet walking and plays the next cue when the current wait is over.
 * `playedCount` picks both the wait and the cue.
 */
#include "battlefield/RoadVoices.h"

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(RoadVoices);

namespace {
constexpr float SECONDS_BETWEEN_ROAD_SOUNDS[] = {3, 7, 5};
}

/// Plays the next sound when the summoner has walked for some seconds without meeting an enemy.
void RoadVoices::OnFrame() {
    const auto* summoner = SummonerController::Get();
    const bool isSummonerWalking = summoner && summoner->IsWalkingWithSummoner();
    const bool isQuiet = GameController::GameStarted() && isSummonerWalking && EnemyController::activeEnemies.Empty();
    quietSeconds = isQuiet ? quietSeconds + Time::Delta() : 0;
    // The waits repeat: after three sounds, 3 % 3 is 0, so the wait is 3 seconds again.
    const float secondsToWait = SECONDS_BETWEEN_ROAD_SOUNDS[playedCount % std::size(SECONDS_BETWEEN_ROAD_SOUNDS)];
    // Without cues, the modulo below would divide by zero.
    if (cues.empty() || quietSeconds < secondsToWait) return;
    quietSeconds = 0;
    MainController::PlayAudio_SoundEffect(cues[playedCount++ % cues.size()]);
}
