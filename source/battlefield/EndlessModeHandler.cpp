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
constexpr int WAVES_TO_PRELOAD = 2;              // for how many coming waves the textures are loaded in advance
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

/// Returns the templates of the stage's enemies for whose class `isWanted` returns true. The callers load the textures
/// that these templates use.
template <class IsWanted>
std::vector<const Object*> EnemyTemplates(IsWanted isWanted) {
    std::set<std::string> paths;  // a stage may list a template several times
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
    const std::size_t usualLimit = Screen::FigureMemoryLimitInBytes();
    return Device::MemoryInMegabytes() >= LARGE_MEMORY_MEGABYTES ? usualLimit + usualLimit / 4 : usualLimit;
}

bool HoldsFigures(const Collection& collection) { return collection.Path().starts_with("Collections/"); }
}  // namespace

/// Whether a template of the stage is an enemy that does not come with the first waves, so that its textures can wait.
bool EndlessModeHandler::CanLoadLater(const Object& enemyTemplate) {
    const auto* enemy = enemyTemplate.Get<EnemyController>();
    if (!enemy || Waves().empty()) return false;
    // Enemies that come with no wave are called by other enemies, and their textures are loaded together with those.
    const auto firstWaves = std::views::iota(0, std::min(WAVES_TO_PRELOAD, static_cast<int>(Waves().size())));
    return std::ranges::none_of(firstWaves, [enemy](int wave) { return WaveHasClass(wave, enemy->classType); });
}

/// Called when a wave begins. Starts to load the textures of enemies that come for the first time with one of the next
/// waves.
void EndlessModeHandler::PreloadNewEnemies() {
    const int endWave = std::min(_waveCount + 1 + WAVES_TO_PRELOAD, static_cast<int>(Waves().size()));
    for (; nextWaveToPreload < endWave; ++nextWaveToPreload) {
        const bool hasGroupsFromNowOn = !Waves()[nextWaveToPreload].spawns.empty();  // for this and all later waves
        const bool hasNewGroups = hasGroupsFromNowOn || !GroupsOnlyInWave(nextWaveToPreload).empty();
        if (!hasNewGroups) continue;
        const auto comesWithWave = [this](EnemyClassType type) { return WaveHasClass(nextWaveToPreload, type); };
        for (const Object* enemyTemplate : EnemyTemplates(comesWithWave))
            Collection::StartLoading(SpriteCollectionsUsedBy(*enemyTemplate));
    }
}

/// Records that the textures of a group's figures are in use now, and loads them if necessary. A collection contains
/// the textures of one kind of figure.
void EndlessModeHandler::MarkFiguresAsUsed(const EnemySpawn& group) {
    const auto isInGroup = [&group](EnemyClassType type) { return group.MultiSpawnHasClass(type); };
    for (const Object* enemyTemplate : EnemyTemplates(isInGroup))
        for (const AnimatedSprite* sprite : enemyTemplate->AllBelow<AnimatedSprite>(Inactive::Include)) {
            const std::string& collectionName = sprite->CollectionName();
            if (collectionName.empty()) continue;
            // Moves the name to the end of the list, where the latest ones are.
            Helper::RemoveOnce(collectionsByLastUse, collectionName);
            collectionsByLastUse.push_back(collectionName);
            Collection::LoadByName(collectionName);
        }
}

/// If the textures of all figures take too much memory, unloads those of enemies that have not appeared for the
/// longest time.
void EndlessModeHandler::UnloadUnusedFigures() {
    // A collection contains the textures of one kind of figure.
    std::size_t loadedSize = 0;
    for (const auto& collection : Collection::All())
        if (HoldsFigures(*collection) && collection->HasTextures()) loadedSize += collection->SizeInBytes();
    if (loadedSize <= FigureMemoryLimit()) return;

    std::set<const Collection*> drawnCollections;
    for (const Drawable* drawable : Scene::All<Drawable>()) drawnCollections.insert(drawable->UsedCollection());

    for (const std::string& name : collectionsByLastUse) {
        if (loadedSize <= FigureMemoryLimit()) return;
        for (const auto& collection : Collection::All()) {
            if (collection->Name() != name || !HoldsFigures(*collection)) continue;
            const bool isDrawn = drawnCollections.contains(collection.get());
            if (isDrawn || !collection->HasTextures()) continue;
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

/// Called when the game is saved. Sends the best scores to the leaderboards.
void EndlessModeHandler::OnSaving(SaveSlot&, bool) { SaveDataController::ReportScores(); }

/// Called shortly before the fight begins. Resets the waves and the score.
void EndlessModeHandler::OnEnabled() {
    // During a cycle, the waves come faster and faster.
    decayCount = 0;      // waves in the current cycle
    decayIsMax = false;  // the current wave is not the last one of its cycle
    fullWaveCount = 0;   // completed cycles
    nextWaveToPreload = 0;
    _waveCount = -1;  // no wave has begun

    _totalScore = -1;  // no score yet, so that TotalScore(0) reports a change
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

/// Starts the wave with this number, counted from 0. Does nothing if it is the current wave.
void EndlessModeHandler::WaveCount(int wave) {
    if (wave == _waveCount) return;
    _waveCount = wave;
    onWaveStarted(wave + 1);  // the player sees numbers from 1
    MainController::PlayAudio_SoundEffect("SFX_Gate_Close");
    timer = NextInterval();

    // Adds this wave's groups to those that can come from now on, and spawns some of them.
    if (wave < static_cast<int>(Waves().size())) Helper::AddRangeQuick(waveSpawns, Waves()[wave].spawns);
    SpawnGroups();

    // The wave's trigger spawns the groups that come with this wave only.
    for (const auto& group : GroupsOnlyInWave(wave)) MarkFiguresAsUsed(*group);
    PathPointController::InitiateTriggerEvent(TriggerOf(wave));

    PreloadNewEnemies();
    UnloadUnusedFigures();
}

/// Called when a wave of enemies begins. Returns the seconds until the next wave.
///
/// The waves come faster and faster, until a new cycle begins. For example, a cycle has six waves, which are followed
/// by pauses of 30, 30, 25, 25, 20 and 20 seconds. The numbers in the remarks below belong to this example.
float EndlessModeHandler::NextInterval() {
    const auto& endless = SceneInfoController::endlessMode();

    // Begins a new cycle if the previous wave was the last one of its cycle.
    const bool wasLastWaveOfCycle = std::exchange(decayIsMax, false);
    if (wasLastWaveOfCycle) {
        decayCount = 0;   // the waves of the present cycle
        ++fullWaveCount;  // the completed cycles
    }
    const int waveOfCycle = ++decayCount;  // 1 to 6

    const float longestPause = endless.intervalMax;      // 30
    const float shortestPause = endless.intervalMin;     // 20
    const float secondsPerStep = endless.intervalDecay;  // 5: each step makes the pause shorter by this time
    const int wavesPerStep = endless.intervalDecayCond;  // 2
    const bool isPauseConstant = secondsPerStep <= 0 || wavesPerStep <= 0;
    if (isPauseConstant) return std::max(longestPause, shortestPause);

    // Remembers for the next call whether this wave is the last one of its cycle.
    const float difference = longestPause - shortestPause;                                    // 10
    const int stepsPerCycle = Helper::round((difference + secondsPerStep) / secondsPerStep);  // 3
    const int wavesPerCycle = wavesPerStep * stepsPerCycle;                                   // 6
    decayIsMax = wavesPerCycle != 0 && waveOfCycle % wavesPerCycle == 0;

    const int completedSteps = (waveOfCycle - 1) / wavesPerStep;  // 0, 0, 1, 1, 2, 2
    return std::max(longestPause - secondsPerStep * completedSteps, shortestPause);
}

/// Spawns random groups that are not on the battlefield yet: one in the first cycle of waves, two in the second, and so
/// on.
void EndlessModeHandler::SpawnGroups() {
    if (EnemyController::enabledEnemies.Count() >= MAX_ENDLESS_ENEMIES) return;
    std::vector<std::string> candidates = waveSpawns;
    for (const SpawnedGroup& spawned : spawnedList) Helper::RemoveOnce(candidates, spawned.originalName);
    if (candidates.empty()) Log::Info("No enemySpawn available.");

    const int completedCycles = fullWaveCount;
    for (int missingGroups = completedCycles + 1; missingGroups > 0 && !candidates.empty();) {
        const int chosenIndex = Chance::IntBelow(0, static_cast<int>(candidates.size()));
        const std::string name = candidates[chosenIndex];
        candidates.erase(candidates.begin() + chosenIndex);
        const auto original = SceneInfoController::GetEnemySpawn(name);
        if (!original) {
            Log::Error("No group \"{}\" for the endless waves", name);
            continue;
        }
        // Each record spawns only once, so the wave uses a copy with a new name.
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
