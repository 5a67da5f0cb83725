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
constexpr int WAVES_TO_PRELOAD = 2;
constexpr std::size_t MAX_ENDLESS_ENEMIES = 22;  // with more enemies, the player could not tell them apart
constexpr int LARGE_MEMORY_MEGABYTES = 4000;

using Wave = SceneInfoData::EndlessMode::Wave;
const std::vector<Wave>& Waves() { return SceneInfoController::endlessMode().waves; }

/// Returns the groups that come with this wave only. They wait for its trigger.
auto GroupsOnlyInWave(int wave) {
    return SceneInfoController::GetEnemySpawns(EnemySpawnMode::Ambush, {EndlessModeHandler::TriggerOf(wave)});
}

/// Whether enemies of this class come with this wave, or may come from this wave on.
bool WaveHasClass(int wave, EnemyClassType classType) {
    const auto hasClass = [classType](const auto& group) { return group && group->MultiSpawnHasClass(classType); };
    return std::ranges::any_of(Waves()[wave].spawns, hasClass, &SceneInfoController::GetEnemySpawn) ||
           std::ranges::any_of(GroupsOnlyInWave(wave), hasClass);
}

/// Returns the enemy templates of the stage whose class passes the test.
template <class IsWanted>
std::vector<const Object*> EnemyTemplates(IsWanted isWanted) {
    std::set<std::string> paths;
    for (const SceneInfoData::GameAsset& asset : SceneInfoController::GetGameAssets())
        paths.insert(asset.TemplatePath());
    std::vector<const Object*> templates;
    for (const std::string& path : paths) {
        const Object* candidate = Templates::Load(path);
        const auto* enemy = candidate ? candidate->Get<EnemyController>() : nullptr;
        if (enemy && isWanted(enemy->classType)) templates.push_back(candidate);
    }
    return templates;
}

/// Returns how many bytes the textures of figures may take. Enemies that have appeared can return with any wave, when
/// there is hardly time to load them. So this is more than in other battles if the device has plenty of memory.
std::size_t FigureMemoryLimit() {
    const std::size_t usualLimit = Screen::FigureMemoryInBytes();
    return Device::MemoryInMegabytes() >= LARGE_MEMORY_MEGABYTES ? usualLimit + usualLimit / 4 : usualLimit;
}

bool HoldsFigures(const Collection& collection) { return collection.Path().starts_with("Collections/"); }
}  // namespace

/// Whether a template of the stage is an enemy that comes only with a later wave, so that its textures can wait.
bool EndlessModeHandler::CanLoadLater(const Object& enemyTemplate) {
    const auto* enemy = enemyTemplate.Get<EnemyController>();
    if (!enemy || Waves().empty()) return false;
    // Enemies that come with no wave are called by other enemies, and their textures are loaded together with those.
    const auto firstWaves = std::views::iota(0, std::min(WAVES_TO_PRELOAD, static_cast<int>(Waves().size())));
    return std::ranges::none_of(firstWaves, [enemy](int wave) { return WaveHasClass(wave, enemy->classType); });
}

/// Starts to load the textures of enemies that appear for the first time within the next few waves.
void EndlessModeHandler::PreloadNewEnemies() {
    for (const int endWave = std::min(_waveCount + 1 + WAVES_TO_PRELOAD, static_cast<int>(Waves().size()));
         nextWaveToPreload < endWave; ++nextWaveToPreload) {
        if (Waves()[nextWaveToPreload].spawns.empty() && GroupsOnlyInWave(nextWaveToPreload).empty()) continue;
        for (const Object* enemyTemplate :
             EnemyTemplates([this](EnemyClassType classType) { return WaveHasClass(nextWaveToPreload, classType); }))
            Collection::StartLoading(SpriteCollectionsUsedBy(*enemyTemplate));
    }
}

/// Marks the figures of a group as used most recently, and loads them if they have been unloaded.
void EndlessModeHandler::MarkFiguresAsUsed(const EnemySpawn& group) {
    for (const Object* enemyTemplate :
         EnemyTemplates([&group](EnemyClassType type) { return group.MultiSpawnHasClass(type); }))
        for (const AnimatedSprite* sprite : enemyTemplate->AllBelow<AnimatedSprite>(Inactive::Include)) {
            const std::string& name = sprite->CollectionName();
            if (name.empty()) continue;
            Helper::RemoveOnce(figuresByLastUse, name);
            figuresByLastUse.push_back(name);
            Collection::LoadByName(name);  // this loads the collection again if it has been unloaded
        }
}

/// Unloads the figures that have not appeared for the longest time, if all figures together take too much memory.
void EndlessModeHandler::UnloadUnusedFigures() {
    std::size_t loadedSize = 0;
    for (const auto& collection : Collection::All())
        if (HoldsFigures(*collection) && collection->HasTextures()) loadedSize += collection->SizeInBytes();
    if (loadedSize <= FigureMemoryLimit()) return;

    std::set<const Collection*> drawnCollections;
    for (const Drawable* drawable : Scene::All<Drawable>()) drawnCollections.insert(drawable->UsedCollection());
    for (const std::string& name : figuresByLastUse) {
        if (loadedSize <= FigureMemoryLimit()) return;
        for (const auto& collection : Collection::All()) {
            const bool isUnused =
                collection->Name() == name && HoldsFigures(*collection) && !drawnCollections.contains(collection.get());
            if (!isUnused || !collection->HasTextures()) continue;
            loadedSize -= collection->SizeInBytes();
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
    decayCount = fullWaveCount = nextWaveToPreload = 0;
    decayIsMax = false;
    _waveCount = _totalScore = -1;
    onRunningChanged(true);
    TotalScore(0);
}

void EndlessModeHandler::OnDisabled() { onRunningChanged(false); }

void EndlessModeHandler::OnFrame() {
    if (!GameController::GameStarted()) return;
    timer -= Time::Delta();
    if (timer <= 0) WaveCount(_waveCount + 1);
}

void EndlessModeHandler::TotalScore(int score) {
    if (score == _totalScore) return;
    _totalScore = score;
    SaveDataController::RecordEndlessScore(score);
    onScoreChanged(score);
}

/// Starts the wave with this number. Does nothing if it is the current one.
void EndlessModeHandler::WaveCount(int wave) {
    if (wave == _waveCount) return;
    _waveCount = wave;
    onWaveStarted(wave + 1);
    MainController::PlayAudio_SoundEffect("SFX_Gate_Close");  // the gate closes behind the enemies
    timer = NextInterval();

    if (wave < static_cast<int>(Waves().size())) Helper::AddRangeQuick(waveSpawns, Waves()[wave].spawns);
    SpawnGroups();
    for (const auto& group : GroupsOnlyInWave(wave)) MarkFiguresAsUsed(*group);
    PathPointController::InitiateTriggerEvent(TriggerOf(wave));  // spawns the groups that come with this wave only
    PreloadNewEnemies();
    UnloadUnusedFigures();
}

/// Returns the seconds until the next wave. After every `intervalDecayCond` waves they become fewer by `intervalDecay`.
/// When they have reached their minimum, a new cycle starts with the longest interval and one more group in each wave.
float EndlessModeHandler::NextInterval() {
    const auto& endless = SceneInfoController::endlessMode();
    if (std::exchange(decayIsMax, false)) {
        decayCount = 0;
        ++fullWaveCount;
    }
    ++decayCount;
    if (endless.intervalDecay <= 0 || endless.intervalDecayCond <= 0)
        return std::max(endless.intervalMax, endless.intervalMin);

    const int intervalSteps =
        Helper::round((endless.intervalMax - endless.intervalMin + endless.intervalDecay) / endless.intervalDecay);
    const int wavesPerCycle = endless.intervalDecayCond * intervalSteps;
    decayIsMax = wavesPerCycle != 0 && decayCount % wavesPerCycle == 0;
    const float reduction = endless.intervalDecay * ((decayCount - 1) / endless.intervalDecayCond);
    return std::max(endless.intervalMax - reduction, endless.intervalMin);
}

/// Spawns random groups that are not on the battlefield yet: one, and one more for each completed cycle.
void EndlessModeHandler::SpawnGroups() {
    if (EnemyController::enabledEnemies.Count() >= MAX_ENDLESS_ENEMIES) return;
    std::vector<std::string> candidates = waveSpawns;
    for (const SpawnedGroup& spawned : spawnedList) Helper::RemoveOnce(candidates, spawned.originalName);
    if (candidates.empty()) Log::Info("No enemySpawn available.");

    for (int missingGroups = fullWaveCount + 1; missingGroups > 0 && !candidates.empty();) {
        const int chosenIndex = Chance::IntBelow(0, static_cast<int>(candidates.size()));
        const std::string name = candidates[chosenIndex];
        candidates.erase(candidates.begin() + chosenIndex);
        const auto original = SceneInfoController::GetEnemySpawn(name);
        if (!original) {
            Log::Error("No group \"{}\" for the endless waves", name);
            continue;
        }
        const auto copy = std::make_shared<EnemySpawn>(*original);
        copy->name = name + sepTag + std::to_string(_waveCount) + "_" + std::to_string(fullWaveCount);
        AddToSpawnedList(name, copy->name);
        MarkFiguresAsUsed(*copy);
        PathPointController::SpawnEnemyOne(copy, /*arrangeInCircle=*/true);
        --missingGroups;
    }
}

void EndlessModeHandler::AddToSpawnedList(const std::string& originalName, const std::string& copyName) {
    spawnedList.push_back({originalName, copyName});
}

void EndlessModeHandler::RemoveFromSpawnedList(const std::string& copyName) {
    std::erase_if(spawnedList, [&](const SpawnedGroup& spawned) { return spawned.copyName == copyName; });
}
