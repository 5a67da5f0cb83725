/*
 * Builds a world for one gtest fixture from files that it writes itself: a stage with a path of
 * two points, and templates for the battle, the summoner and a wolf. SetUp writes these files
 * before it creates the world, and then adds the controllers, the summoner and the points around
 * her. A test fills the pool with FillPool, describes and spawns a pack, and lets time pass with
 * RunUntilSummonerIsHit. Controllers and summoner are reached through static members, so most
 * helpers are static too.
 */
#pragma once

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"
#include "units/SummonerController.h"

using Enemies = EnemyController::Enemies;
using SpawnMode = EnemySpawnMode;

// The clips of all characters. They show ten frames a second.
inline const char* const FIGURE_COLLECTION = R"({"name": "Figure", "scale": 1, "pages": ["Figure.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Walk", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Spawn", "rate": 10, "loop": false, "frames": [0, 0, 0]},
            {"name": "Hurt", "rate": 10, "loop": false, "frames": [0, 0]},
            {"name": "Attack", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0]}]})";
// A wolf whose attack hits after three frames, which is 0.3 seconds.
inline const char* const WOLF_PREFAB = R"(<Object tag="Enemy" layer="Enemy"><BoxCollider size="10 4 10"/>
  <EnemyController classType="Dire_Wolf" attackRadius="10" visionRadius="60" speed="12" hurtAnims="Hurt">
    <enemyDetail health="60" mana="5" exp="20" attackValueRange="6 7" accuracy="2" coolDownSpeed="1" attackSpeed="0.1"/>
    <animFramePresets><AnimFramePreset animName="Attack" framePresets="3"/></animFramePresets>
  </EnemyController>
  <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/>
    <Object name="Shadow"><AnimatedSprite collection="Figure"/><SpriteFollowAlpha leadSprite=".." thisSprite="."/></Object>
    <Object name="Banner" active="false"><AnimatedSprite/></Object></Object>
  <Object name="Effect Sprite"><AnimatedSprite collection="Figure"/></Object></Object>)";

/// A fight that has already started, against a summoner who does not move and has a lot of health.
class Fight : public testing::Test {
protected:
    // DamageToSummoner subtracts her present health from this number. If the template had another
    // value, each test would begin with damage that nobody has dealt.
    static constexpr int SUMMONER_START_HEALTH = 100000;  // as in her template in SetUp

    // Declared before `world` and therefore destroyed after it, so the folder still exists while
    // the world is torn down.
    ContentFolder content;
    // Optional, because the world can be created only after SetUp has written its content.
    std::optional<World> world;
    SceneInfoHandler stage;
    // Owns the points whose plain pointers SetUp hands to the summoner. Each point has its own
    // allocation, so its address stays the same when the vector grows.
    std::vector<std::unique_ptr<BattlePoint>> battlePoints;

    void SetUp() override {
        Log::Quiet(true);
        // x = 0 gives the point Start at the origin, and x = 100 gives the point End at (100, 0,
        // 0).
        for (const float x : {0.0f, 100.0f}) {
            const bool isEnd = x > 0;
            PathPoint& point = stage.sceneInfo.pathPoints.emplace_back();
            point.name = isEnd ? "End" : "Start";
            point.position = {x, 0, 0};
            point.pathPointType = isEnd ? PathPoint::PathPointType::End : PathPoint::PathPointType::Start;
        }
        // The stage is written as it is now, so points that are added later would not reach the
        // file. The file name must match the name that NextStageName gets below.
        content.Write("Levels/Story/Easy/Test.xml", XmlManager::SerializeObject(stage));
        content.Write("Collections/Figure.json", FIGURE_COLLECTION);
        content.Write("Prefabs/Wolf.xml", WOLF_PREFAB);
        content.Write("Prefabs/Battle.xml", R"(<Object><GameController gameLoaded="true" _state="Start"/></Object>)");
        content.Write("Prefabs/Summoner.xml", R"(<Object tag="Player" layer="Player"><BoxCollider size="9 4 9"/>
            <SummonerController visionRadius="60" moveRangeRadius="50" aggroLevel="1" tankability="4">
              <characterDetail health="100000"/></SummonerController>
            <Object name="Sprite"><AnimatedSprite collection="Figure"/></Object></Object>)");

        world.emplace(HostEnvironment{.contentFolder = content.path});
        Chance::Seed(7);
        Object::Create("Root")->Add<MainController>();
        MainController::NextStageName("Test");
        // The template itself sets `gameLoaded` and the state Start. That is why nothing here
        // calls Init or Setup.
        GameController::gameController = Templates::Load("Prefabs/Battle")->Copy()->Get<GameController>();
        GameController::gameController->Enabled(false);  // otherwise the battle would load a whole stage
        Object::Create("Stage")->Add<SceneInfoController>();
        // The start point is asked of SceneInfoController, so that component is added first.
        Object::Create("Start")->Add<PathPointController>()->AssignPathPointDetail(SceneInfoController::StartPoint());

        Object* summoner = Templates::Load("Prefabs/Summoner")->Copy();
        summoner->Active(false);  // she takes no action, but enemies find her
        SummonerController::summoner = summoner->Get<SummonerController>();
        SummonerController::summoner->Enabled(true);

        PlayerController::Points surroundPoints;  // where enemies stand to attack her
        // Each offset is about 7.6 long (the root of 49 + 9), which is less than the attackRadius
        // of 10 in the wolf's template.
        for (const vec3 offset : {vec3(-7, 0, 3), vec3(7, 0, 3), vec3(-7, 0, -3), vec3(7, 0, -3)})
            surroundPoints.push_back(battlePoints.emplace_back(std::make_unique<BattlePoint>(offset)).get());
        SummonerController::summoner->SurroundPoints(surroundPoints);
    }

    /// Creates enemies that wait in their pool until they are spawned.
    static void FillPool(const char* prefab, int count) {
        for (int i = 0; i < count; ++i) Templates::Load(std::string("Prefabs/") + prefab)->Copy();
    }
    /// Returns the description of a group of wolves with the trigger "Horn".
    static EnemySpawn DescribeWolfPack(SpawnMode mode, int wolfCount = 2) {
        EnemySpawn spawn;
        spawn.name = spawn.id = "Pack";
        // The second mode and the second trigger name get the same values as the first, so it does
        // not matter which of a pair the game reads.
        spawn.spawnMode = spawn.spawnMode2 = mode;
        spawn.arrangement = EnemySpawn::Arrangement::Auto;
        spawn.multipleSpawns = {{EnemyClassType::Dire_Wolf, wolfCount}};
        // Between the two path points. The distance of 40 to the start is less than the wolves'
        // visionRadius of 60.
        spawn.assignedSpawnPos = {40, 0, 0};
        spawn.assignedTriggerName = spawn.assignedTriggerName2 = "Horn";
        return spawn;
    }
    // Spawns from a copy of the description, so a test can change its own and spawn again without
    // touching the first pack.
    static Enemies Spawn(const EnemySpawn& spawn) {
        return PathPointController::SpawnEnemy(std::make_shared<EnemySpawn>(spawn), spawn.assignedSpawnPos,
                                               /*arrangeInCircle=*/true);
    }
    /// Returns the health that the summoner has lost.
    static int DamageToSummoner() { return SUMMONER_START_HEALTH - SummonerController::summoner->CurrentHealth(); }
    /// Returns false if no enemy hits the summoner within this time.
    bool RunUntilSummonerIsHit(float maxSeconds) {
        // Only damage from now on counts. A test can therefore call this repeatedly to wait for
        // one hit after another.
        const int damageBefore = DamageToSummoner();
        // Health is looked at after each step of 0.1 seconds, so the call can return slightly
        // later than the hit.
        const float endTime = Time::Now() + maxSeconds;
        while (Time::Now() < endTime && DamageToSummoner() == damageBefore) world->Run(0.1f);
        // A summoner who gained health would end the loop too, but her damage would then be lower,
        // and the result false.
        return DamageToSummoner() > damageBefore;
    }
};
