#include "battlefield/EndlessModeHandler.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/device/Device.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "persistence/SaveDataController.h"
#include "spells/BattlePictures.h"

DESCRIBED_BEHAVIOUR(EndlessModeHandler);

namespace {
constexpr int WAVES_AHEAD = 2;
constexpr std::size_t MOST_ENEMIES = 22;  // with more, the player could not tell them apart
constexpr int PLENTY_OF_MEMORY = 4000;    // megabytes

using Wave = SceneInfoData::EndlessMode::Wave;
const std::vector<Wave>& Waves() { return SceneInfoController::endlessMode().waves; }

/// Returns the groups that come with this wave only.
auto Called(int wave) {
    return SceneInfoController::GetEnemySpawns(EnemySpawnMode::Ambush, {EndlessModeHandler::TriggerOf(wave)});
}

/// Whether enemies of this class come with this wave, or may come from this wave on.
bool Brings(int wave, EnemyClassType classType) {
    const auto has = [classType](const auto& group) { return group && group->MultiSpawnHasClass(classType); };
    return std::ranges::any_of(Waves()[wave].spawns, has, &SceneInfoController::GetEnemySpawn) ||
           std::ranges::any_of(Called(wave), has);
}

/// Returns the enemy templates of the stage whose class passes the test.
template <class IsMeant>
std::vector<const Object*> Models(IsMeant isMeant) {
    std::set<std::string> paths;
    for (const SceneInfoData::GameAsset& asset : SceneInfoController::GetGameAssets())
        paths.insert(asset.TemplatePath());
    std::vector<const Object*> models;
    for (const std::string& path : paths) {
        const Object* model = Templates::Load(path);
        const auto* enemy = model ? model->Get<EnemyController>() : nullptr;
        if (enemy && isMeant(enemy->classType)) models.push_back(model);
    }
    return models;
}

/// Returns how much memory figures may take. Enemies that have appeared can return with any wave, when there is hardly
/// time to load them. So this is more than in other battles if the device has plenty of memory.
std::size_t RoomForFigures() {
    const std::size_t room = Screen::FigureMemoryInBytes();
    return Device::MemoryInMegabytes() >= PLENTY_OF_MEMORY ? room + room / 4 : room;
}

bool IsFigure(const Collection& collection) { return collection.Path().starts_with("Collections/"); }
}  // namespace

bool EndlessModeHandler::ComesLater(const Object& model) {
    const auto* enemy = model.Get<EnemyController>();
    if (!enemy || Waves().empty()) return false;
    // Enemies that come with no wave are called by other enemies, and their pictures belong to those.
    const auto soon = std::views::iota(0, std::min(WAVES_AHEAD, static_cast<int>(Waves().size())));
    return std::ranges::none_of(soon, [enemy](int wave) { return Brings(wave, enemy->classType); });
}

void EndlessModeHandler::ExpectNewcomers() {
    for (const int end = std::min(_waveCount + 1 + WAVES_AHEAD, static_cast<int>(Waves().size())); expectedWave < end;
         ++expectedWave) {
        if (Waves()[expectedWave].spawns.empty() && Called(expectedWave).empty()) continue;
        for (const Object* model : Models([this](EnemyClassType classType) { return Brings(expectedWave, classType); }))
            Collection::StartLoading(BattlePictures(*model));
    }
}

void EndlessModeHandler::Remember(const EnemySpawn& group) {
    for (const Object* model : Models([&group](EnemyClassType type) { return group.MultiSpawnHasClass(type); }))
        for (const AnimatedSprite* sprite : model->AllBelow<AnimatedSprite>(Inactive::Include)) {
            const std::string& name = sprite->CollectionName();
            if (name.empty()) continue;
            Helper::RemoveOnce(seen, name);
            seen.push_back(name);
            Collection::LoadByName(name);  // loads it again if it has been unloaded
        }
}

void EndlessModeHandler::MakeRoom() {
    std::size_t size = 0;
    for (const auto& collection : Collection::All())
        if (IsFigure(*collection) && collection->HasTextures()) size += collection->SizeInBytes();
    if (size <= RoomForFigures()) return;

    std::set<const Collection*> shown;
    for (const Drawable* drawable : Scene::All<Drawable>()) shown.insert(drawable->UsedCollection());
    for (const std::string& name : seen) {
        if (size <= RoomForFigures()) return;
        for (const auto& collection : Collection::All()) {
            const bool rests = collection->Name() == name && IsFigure(*collection) && !shown.contains(collection.get());
            if (!rests || !collection->HasTextures()) continue;
            size -= collection->SizeInBytes();
            collection->UnloadTextures();
        }
    }
}

EndlessModeHandler* CachedTransformObject::ENDLESS_MODE() { return EndlessModeHandler::Instance(); }

void EndlessModeHandler::OnCreated() {
    Enabled(false);
    SaveDataController::onSaving.Add(this, &EndlessModeHandler::OnSaving);
}

void EndlessModeHandler::OnSaving(SaveSlot&, bool) { SaveDataController::ReportScores(); }

void EndlessModeHandler::OnEnabled() {
    decayCount = fullWaveCount = expectedWave = 0;
    decayIsMax = false;
    _waveCount = _totalScore = -1;
    onRuns(true);
    TotalScore(0);
}

void EndlessModeHandler::OnDisabled() { onRuns(false); }

void EndlessModeHandler::OnFrame() {
    if (!GameController::GameStarted()) return;
    timer -= Time::Delta();
    if (timer <= 0) WaveCount(_waveCount + 1);
}

void EndlessModeHandler::TotalScore(int score) {
    if (score == _totalScore) return;
    _totalScore = score;
    SaveDataController::RecordEndlessScore(score);
    onScore(score);
}

void EndlessModeHandler::WaveCount(int wave) {
    if (wave == _waveCount) return;
    _waveCount = wave;
    onWave(wave + 1);
    MainController::PlayAudio_SoundEffect("SFX_Gate_Close");  // the gate closes behind the enemies
    timer = NextInterval();

    if (wave < static_cast<int>(Waves().size())) Helper::AddRangeQuick(waveSpawns, Waves()[wave].spawns);
    SpawnGroups();
    for (const auto& group : Called(wave)) Remember(*group);
    PathPointController::InitiateTriggerEvent(TriggerOf(wave));
    ExpectNewcomers();
    MakeRoom();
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
    if (EnemyController::enabledEnemies.Count() >= MOST_ENEMIES) return;
    std::vector<std::string> candidates = waveSpawns;
    for (const Spawned& spawned : spawnedList) Helper::RemoveOnce(candidates, spawned.pool);
    if (candidates.empty()) Log::Info("No enemySpawn available.");

    for (int left = fullWaveCount + 1; left > 0 && !candidates.empty();) {
        const int drawn = Chance::IntBelow(0, static_cast<int>(candidates.size()));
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
        Remember(*group);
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
