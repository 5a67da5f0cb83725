// Builds the stage as the level's author has described it.
#include "battlefield/GameController.h"

#include <algorithm>

#include "battlefield/AnimEventController.h"
#include "battlefield/AnimEventTargetController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/BattleLattice.h"
#include "battlefield/CategoryUpgrades.h"
#include "battlefield/EndPointController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "enemies/StaticReinforcerController.h"
#include "engine/draw/Sprite.h"
#include "engine/input/Collider.h"
#include "records/EnemyClassType.h"
#include "things/ObstacleController.h"
#include "things/SwitchController.h"
#include "things/TrollTrapController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

namespace {
constexpr vec3 FLAT{90, 0, 0};
constexpr float BELOW_EVERYBODY = -10;
constexpr vec3 BELOW_ALL_COLLIDERS{0, 0, 200};

/// Returns how far the ground's picture extends beyond the terrain on the right, in widths of the terrain.
float BeyondTerrain(const Sprite* picture) {
    const auto width = static_cast<float>(SceneInfoController::GetTerrainSize().width);
    return picture && width > 0 ? std::max(0.0f, picture->PixelSize().x / width - 1) : 0;
}
}  // namespace

void GameController::Setup() {
    if (!gameController || !SceneInfoController::IsLoaded()) return;
    if (SummonerController::summoner && SceneInfoController::StartPoint()) {
        gameController->GameSetup();
    } else {
        Log::Error("The stage \"{}\" has no summoner, or no way for her", SceneInfoController::CurrentSceneName());
        MainController::SwitchScene("Menu", true);
    }
}

void GameController::GameSetup() {
    stageGo->name = SceneInfoController::CurrentSceneName();
    if (SceneInfoController::isEndless()) stageGo->Add<EndlessModeHandler>();
    SetupSummoner();
    UnitController::SpawnNPC();
    lattice->CalculateBattlePoints_Local(summoner->battlePointRange());
    lattice->CalculateBattlePoints_Global();
    SpawnPathPoints();
    SpawnEnemies();
    SpawnStageObjects();
    SetupTerrain();

    upgrades->SetupUnitCategoryUpgrades();
    SummonerController::RotateSummonWheel();
    SummonAhead();
    MainController::GameIsSaved(false);
    camera->StartAt(summoner->object->Position());
    AllowCameraMove(true);
    MainController::StopAudio_Music(0);
    MainController::PlayAudio_Music(SceneInfoController::CurrentMusicName());

    PathPointController::InitiateTriggerEvent(SummonerController::StartPoint()->name);
    AnimEventController::ActivateAnimEvent(EndlessModeHandler::trigger);
    AnimEventTargetController::ArrangeGroundTargets();
    AnimEventTargetController::ArrangeTopTargets();
    Time::Scale(1);
    isSetUp = true;
    if (onSetUp.HasHandlers()) return onSetUp();
    GameState(State::Ready);
    StartGame();
}

void GameController::SetupSummoner() {
    summoner = SummonerController::summoner;
    const auto& points = SceneInfoController::GetPathPoints();
    const auto [health, mana] = SceneInfoController::GetSummonerHealthAndMana();
    summoner->AssignPathPoints(points);
    summoner->SetOriginalHealth(health);
    summoner->SetOriginalMana(mana);
    summoner->Enabled(true);
    summoner->AllowMove();
    const vec3 ahead = points[points.size() > 1 ? 1 : 0]->position;
    summoner->SetFacingScale(summoner->ViewDirection(ahead));
}

void GameController::SpawnPathPoints() {
    for (const auto& point : SceneInfoController::GetPathPoints()) {
        if (point->pathPointType == PathPoint::PathPointType::PathSmooth) continue;
        Object* place = Object::Create("PathPoint -" + point->name, stageGo);
        place->Position(point->position);
        place->Add<PathPointController>()->AssignPathPointDetail(point);
        if (point->pathPointType == PathPoint::PathPointType::End) EndPointController::Init(*point);
    }
}

/// Returns the groups that appear at once, and keeps back those that fade in later.
GameController::EnemySpawns GameController::GetFilteredES(EnemySpawnMode mode) {
    EnemySpawns here;
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(mode)) {
        const bool fadesIn = spawn->canFadeIn || mode == EnemySpawnMode::Fade_In;
        (fadesIn ? fadedOutES : here).push_back(spawn);
    }
    return here;
}

GameController::EnemySpawns GameController::GetFadedOutES(const std::set<std::string>& triggers) {
    EnemySpawns released;
    if (!gameController) return released;
    for (const auto& spawn : gameController->fadedOutES) {
        const bool isReleased = spawn->spawnMode == EnemySpawnMode::Fade_In ? spawn->MatchTriggers(triggers)
                                                                            : triggers.contains(spawn->fadeInTrigger);
        if (isReleased) released.push_back(spawn);
    }
    return released;
}

void GameController::SpawnEnemies() {
    using enum EnemySpawnMode;
    for (const auto mode : {Blockage, Wander, Tower, Fade_In}) PathPointController::SpawnEnemy(GetFilteredES(mode));
    PathPointController::SpawnEnemy(SceneInfoController::GetEnemySpawns(Disguised));
    PathPointController::SpawnEnemy(SceneInfoController::GetEnemySpawns(Disguised_Move));
    PathPointController::SpawnEnemy(SceneInfoController::GetEnemySpawns(Buffer, true));
}

void GameController::SpawnStageObjects() {
    int count = 0;
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(EnemySpawnMode::StaticReinforcer)) {
        Object* place = Object::Create("StaticReinforcer-" + std::to_string(count++), stageGo);
        place->Add<StaticReinforcerController>()->AssignedEnemySpawn(*spawn);
    }
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(EnemyClassType::Troll_Trap))
        TrollTrapController::Spawn(*spawn);
    for (const ObstacleSpawn& spawn : SceneInfoController::ObstacleSpawns()) ObstacleController::Spawn(spawn);
    for (const SwitchSpawn& spawn : SceneInfoController::SwitchSpawns()) SwitchController::Spawn(spawn);
    SceneInfoController::SpawnSceneAssets();
}

/// Places the units that the level's author has put on the summoner's slots.
void GameController::SummonAhead() {
    const auto& slots = SummonerController::GetSummonSlots();
    const auto& classes = SceneInfoController::PreSummonFollowers();
    for (std::size_t i = 0; i < classes.size() && i < slots.size(); ++i)
        PlayerController::ManualSummonFollower(classes[i], slots[i].get());
}

/// Prepares the ground. Its collider lies below all others, so that a touch finds it last.
void GameController::SetupTerrain() {
    Object* terrain = Scene::FindTagged("Terrain");
    if (!terrain) {
        Log::Warning("The stage \"{}\" has no ground", stageGo->name);
        terrain = Object::Create("Terrain", stageGo);
        terrain->tag = "Terrain";
        terrain->layer = Layer("Walkable");
    }
    terrain->EulerAngles(FLAT);
    terrain->Position(vec3(0, BELOW_EVERYBODY, 0));
    const float beyond = BeyondTerrain(terrain->Get<Sprite>()) * _terrainWidth;
    const vec3 aside{beyond / 2, 0, 0};
    if (auto* picture = terrain->Get<Sprite>()) picture->SetDrawOffset(aside);
    camera->SeesBeyond(beyond);

    terrain->GetOrAdd<Body>();
    BoxCollider* ground = terrain->GetOrAdd<BoxCollider>();
    ground->center = BELOW_ALL_COLLIDERS + aside;
    ground->size = vec3(_terrainWidth + beyond, _terrainHeight, 0);
}
