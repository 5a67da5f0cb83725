#include "battlefield/EndlessModeHandler.h"

#include <algorithm>

#include "battle_ui/UiEndlessMode.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"

DESCRIBED_BEHAVIOUR(EndlessModeHandler);

void EndlessModeHandler::OnCreated() { Enabled(false); }

void EndlessModeHandler::OnEnabled() {
    decayCount = fullWaveCount = 0;
    decayIsMax = false;
    _waveCount = _totalScore = -1;
    TotalScore(0);
    if (UiEndlessMode* display = UI_ENDLESS()) display->Enabled(true);
}

void EndlessModeHandler::OnDisabled() {
    if (UiEndlessMode* display = UI_ENDLESS()) display->Enabled(false);
}

void EndlessModeHandler::OnFrame() {
    if (!GameController::GameStarted()) return;
    timer -= Time::Delta();
    if (timer <= 0) WaveCount(_waveCount + 1);
}

void EndlessModeHandler::TotalScore(int score) {
    if (score == _totalScore) return;
    _totalScore = score;
    if (UiEndlessMode* display = UI_ENDLESS()) display->UpdateScore(score);
}

void EndlessModeHandler::WaveCount(int wave) {
    if (wave == _waveCount) return;
    _waveCount = wave;
    if (UiEndlessMode* display = UI_ENDLESS()) display->UpdateWaveCount(wave + 1);
    timer = NextInterval();

    const auto& waves = SceneInfoController::endlessMode().waves;
    if (wave < static_cast<int>(waves.size())) Helper::AddRangeQuick(waveSpawns, waves[wave].spawns);
    SpawnGroups();
}

float EndlessModeHandler::NextInterval() {
    const auto& endless = SceneInfoController::endlessMode();
    if (std::exchange(decayIsMax, false)) {
        decayCount = 0;
        ++fullWaveCount;
    }
    ++decayCount;
    if (endless.intervalDecay <= 0 || endless.intervalDecayCond <= 0)
        return std::max(endless.intervalMax, endless.intervalMin);

    const int steps =
        Helper::round((endless.intervalMax - endless.intervalMin + endless.intervalDecay) / endless.intervalDecay);
    const int period = endless.intervalDecayCond * steps;
    decayIsMax = period != 0 && decayCount % period == 0;
    const float decay = endless.intervalDecay * ((decayCount - 1) / endless.intervalDecayCond);
    return std::max(endless.intervalMax - decay, endless.intervalMin);
}

void EndlessModeHandler::SpawnGroups() {
    std::vector<std::string> candidates = waveSpawns;
    for (const Spawned& spawned : spawnedList) Helper::RemoveOnce(candidates, spawned.pool);
    if (candidates.empty()) Log::Info("No enemySpawn available.");

    for (int left = fullWaveCount + 1; left > 0 && !candidates.empty();) {
        const int drawn = Chance::Whole(0, static_cast<int>(candidates.size()));
        const std::string name = candidates[drawn];
        candidates.erase(candidates.begin() + drawn);
        const auto model = SceneInfoController::GetEnemySpawn(name);
        if (!model) {
            Log::Error("No group \"{}\" for the endless waves", name);
            continue;
        }
        const auto group = std::make_shared<EnemySpawn>(*model);
        group->name = name + sepTag + std::to_string(_waveCount) + "_" + std::to_string(fullWaveCount);
        AddToSpawnedList(name, group->name);
        PathPointController::SpawnEnemyOne(group, true);
        --left;
    }
}

void EndlessModeHandler::AddToSpawnedList(const std::string& spawnName, const std::string& withTag) {
    spawnedList.push_back({spawnName, withTag});
}

void EndlessModeHandler::RemoveFromSpawnedList(const std::string& spawnName) {
    std::erase_if(spawnedList, [&](const Spawned& spawned) { return spawned.withTag == spawnName; });
}
