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
constexpr vec3 LYING_FLAT{90, 0, 0};
constexpr float GROUND_HEIGHT = -10;
constexpr vec3 GROUND_COLLIDER_OFFSET{0, 0, 200};

/// Returns how far the ground's sprite extends beyond the terrain on the right, in widths of the terrain.
float ExtraGroundShare(const Sprite* groundSprite) {
    const auto terrainWidth = static_cast<float>(SceneInfoController::GetTerrainSize().width);
    return groundSprite && terrainWidth > 0 ? std::max(0.0f, groundSprite->PixelSize().x / terrainWidth - 1) : 0;
}
}  // namespace

/// Builds the stage after everything has been loaded. Returns to the menu if the stage is incomplete.
void GameController::Setup() {
    if (!gameController || !SceneInfoController::IsLoaded()) return;
    if (SummonerController::summoner && SceneInfoController::StartPoint()) {
        gameController->GameSetup();
    } else {
        Log::Error("The stage \"{}\" has no summoner or no start point", SceneInfoController::CurrentSceneName());
        MainController::SwitchScene("Menu", /*startNow=*/true);
    }
}

/// Builds the stage. Then the interface leads the player into the fight. Without an interface, the fight begins at
/// once.
void GameController::GameSetup() {
    stageGo->name = SceneInfoController::CurrentSceneName();
    if (SceneInfoController::isEndless()) stageGo->Add<EndlessModeHandler>();
    SetupSummoner();
    UnitController::SpawnNPC();
    // The lattice consists of the points around the summoner on which characters stand in a fight.
    lattice->CalculateBattlePoints_Local(summoner->battlePointRange());  // creates them, relative to her
    lattice->CalculateBattlePoints_Global();                             // calculates their positions in the world
    SpawnPathPoints();
    SpawnEnemies();
    SpawnStageObjects();
    SetupTerrain();

    upgrades->SetupUnitCategoryUpgrades();
    // Each unit has a slot, its place in the circle around the summoner. The first slot must be behind her before units
    // take their slots.
    SummonerController::RotateSummonWheel();
    PlacePreSummonedUnits();
    MainController::GameIsSaved(false);  // so that the result of this battle will be saved
    camera->StartAt(summoner->object->Position());
    AllowCameraMove(true);
    MainController::StopAudio_Music(/*fadeOutSeconds=*/0);
    MainController::PlayAudio_Music(SceneInfoController::CurrentMusicName());

    // A path point fires its trigger when the summoner reaches the point. She already stands at the start point.
    PathPointController::InitiateTriggerEvent(SummonerController::StartPoint()->name);
    AnimEventController::ActivateAnimEvent(EndlessModeHandler::trigger);  // no stage has events for this trigger yet
    // Props that are drawn below all characters, and props that are drawn above them.
    AnimEventTargetController::ArrangeGroundTargets();
    AnimEventTargetController::ArrangeTopTargets();
    Time::Scale(1);
    isStageBuilt = true;
    if (onSetUp.HasHandlers()) return onSetUp();  // the interface starts the fight later
    GameState(State::Ready);
    StartGame();
}

/// Gives the summoner her path, health and mana, and turns her towards the second point of the path.
void GameController::SetupSummoner() {
    summoner = SummonerController::summoner;
    const auto& points = SceneInfoController::GetPathPoints();
    const auto [health, mana] = SceneInfoController::GetSummonerHealthAndMana();
    summoner->AssignPathPoints(points);
    summoner->SetOriginalHealth(health);
    summoner->SetOriginalMana(mana);
    summoner->Enabled(true);
    summoner->AllowMove();
    const vec3 nextPosition = points[points.size() > 1 ? 1 : 0]->position;
    summoner->SetFacingScale(summoner->ViewDirection(nextPosition));
}

/// Creates the points that fire triggers when the summoner reaches them, and places the mark at the end of her path.
void GameController::SpawnPathPoints() {
    for (const auto& point : SceneInfoController::GetPathPoints()) {
        if (point->pathPointType == PathPoint::PathPointType::PathSmooth) continue;  // it only bends the path
        Object* pointObject = Object::Create("PathPoint -" + point->name, stageGo);
        pointObject->Position(point->position);
        pointObject->Add<PathPointController>()->AssignPathPointDetail(point);
        if (point->pathPointType == PathPoint::PathPointType::End) EndPointController::Init(*point);
    }
}

/// Returns the enemy groups of this mode that appear at once ("ES" stands for enemy spawns). Stores the others in
/// `fadedOutES`: they fade in when their triggers fire.
GameController::EnemySpawns GameController::GetFilteredES(EnemySpawnMode mode) {
    EnemySpawns immediateGroups;
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(mode)) {
        const bool fadesIn = spawn->canFadeIn || mode == EnemySpawnMode::Fade_In;
        (fadesIn ? fadedOutES : immediateGroups).push_back(spawn);
    }
    return immediateGroups;
}

/// Despite its name, returns the enemy groups that fade in when these triggers have fired. Later calls return them
/// again, but each group spawns only once.
GameController::EnemySpawns GameController::GetFadedOutES(const std::set<std::string>& triggers) {
    EnemySpawns released;
    if (!gameController) return released;
    for (const auto& spawn : gameController->fadedOutES) {
        // Groups of other modes can fade in, too. They wait for `fadeInTrigger`, which the mode Fade_In does not use.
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
    PathPointController::SpawnEnemy(SceneInfoController::GetEnemySpawns(Buffer, /*onlySpawnedOnStart=*/true));
}

/// Spawns everything that is not a normal enemy: places that call reinforcements, traps, obstacles, switches and props.
void GameController::SpawnStageObjects() {
    int reinforcerCount = 0;
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(EnemySpawnMode::StaticReinforcer)) {
        Object* reinforcerObject = Object::Create("StaticReinforcer-" + std::to_string(reinforcerCount++), stageGo);
        reinforcerObject->Add<StaticReinforcerController>()->AssignedEnemySpawn(*spawn);
    }
    for (const auto& spawn : SceneInfoController::GetEnemySpawns(EnemyClassType::Troll_Trap))
        TrollTrapController::Spawn(*spawn);
    for (const ObstacleSpawn& spawn : SceneInfoController::ObstacleSpawns()) ObstacleController::Spawn(spawn);
    for (const SwitchSpawn& spawn : SceneInfoController::SwitchSpawns()) SwitchController::Spawn(spawn);
    SceneInfoController::SpawnSceneAssets();
}

/// Places the units that the level's author has put on the summoner's slots.
void GameController::PlacePreSummonedUnits() {
    const auto& slots = SummonerController::GetSummonSlots();
    const auto& classes = SceneInfoController::PreSummonFollowers();
    for (std::size_t i = 0; i < classes.size() && i < slots.size(); ++i)
        PlayerController::ManualSummonFollower(classes[i], slots[i].get());
}

/// Lays the ground below all characters, and gives it a collider for touches.
void GameController::SetupTerrain() {
    Object* terrain = Scene::FindTagged("Terrain");
    if (!terrain) {
        Log::Warning("The stage \"{}\" has no ground", stageGo->name);
        terrain = Object::Create("Terrain", stageGo);
        terrain->tag = "Terrain";
        terrain->layer = Layer("Walkable");
    }
    terrain->EulerAngles(LYING_FLAT);
    terrain->Position(vec3(0, GROUND_HEIGHT, 0));

    // The picture may be wider than the terrain. The offset moves the extra part to the right side.
    const float extraWidth = ExtraGroundShare(terrain->Get<Sprite>()) * _terrainWidth;
    const vec3 offset{extraWidth / 2, 0, 0};
    if (auto* groundSprite = terrain->Get<Sprite>()) groundSprite->SetDrawOffset(offset);
    camera->ExtendViewOnRight(extraWidth);

    terrain->GetOrAdd<Body>();
    BoxCollider* groundCollider = terrain->GetOrAdd<BoxCollider>();
    groundCollider->center = GROUND_COLLIDER_OFFSET + offset;  // below all others, so that a touch finds it last
    groundCollider->size = vec3(_terrainWidth + extraWidth, _terrainHeight, 0);
}
