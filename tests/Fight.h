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
using Mode = EnemySpawnMode;

// Ten frames a second. An attack hits with its third frame.
inline const char* const FIGURE = R"({"name": "Figure", "scale": 1, "pages": ["Figure.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Walk", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Spawn", "rate": 10, "loop": false, "frames": [0, 0, 0]},
            {"name": "Hurt", "rate": 10, "loop": false, "frames": [0, 0]},
            {"name": "Attack", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0]}]})";
inline const char* const WOLF = R"(<Object tag="Enemy" layer="Enemy"><BoxCollider size="10 4 10"/>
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
    ContentFolder content;
    std::optional<World> world;
    SceneInfoHandler stage;
    std::vector<std::unique_ptr<BattlePoint>> places;

    void SetUp() override {
        Log::Quiet(true);
        for (const float x : {0.0f, 100.0f}) {
            PathPoint& point = stage.sceneInfo.pathPoints.emplace_back();
            point.name = x > 0 ? "End" : "Start";
            point.position = {x, 0, 0};
            point.pathPointType = x > 0 ? PathPoint::PathPointType::End : PathPoint::PathPointType::Start;
        }
        content.Write("Levels/Story/Easy/Test.xml", XmlManager::SerializeObject(stage));
        content.Write("Collections/Figure.json", FIGURE);
        content.Write("Prefabs/Wolf.xml", WOLF);
        content.Write("Prefabs/Battle.xml", R"(<Object><GameController gameLoaded="true" _state="Start"/></Object>)");
        content.Write("Prefabs/Summoner.xml", R"(<Object tag="Player" layer="Player"><BoxCollider size="9 4 9"/>
            <SummonerController visionRadius="60" moveRangeRadius="50" aggroLevel="1" tankability="4">
              <characterDetail health="100000"/></SummonerController>
            <Object name="Sprite"><AnimatedSprite collection="Figure"/></Object></Object>)");

        world.emplace(HostEnvironment{.contentFolder = content.path});
        Chance::Seed(7);
        Object::Create("Root")->Add<MainController>();
        MainController::NextStageName("Test");
        GameController::gameController = Templates::Load("Prefabs/Battle")->Copy()->Get<GameController>();
        GameController::gameController->Enabled(false);
        Object::Create("Stage")->Add<SceneInfoController>();
        Object::Create("Start")->Add<PathPointController>()->AssignPathPointDetail(SceneInfoController::StartPoint());

        Object* summoner = Templates::Load("Prefabs/Summoner")->Copy();
        summoner->Active(false);  // she takes no action, but enemies find her
        SummonerController::summoner = summoner->Get<SummonerController>();
        SummonerController::summoner->Enabled(true);
        PlayerController::Points round;
        for (const vec3 offset : {vec3(-7, 0, 3), vec3(7, 0, 3), vec3(-7, 0, -3), vec3(7, 0, -3)})
            round.push_back(places.emplace_back(std::make_unique<BattlePoint>(offset)).get());
        SummonerController::summoner->SurroundPoints(round);
    }

    static void Pool(const char* name, int amount) {
        for (int i = 0; i < amount; ++i) Templates::Load(std::string("Prefabs/") + name)->Copy();
    }
    static EnemySpawn Group(Mode mode, int amount = 2) {
        EnemySpawn spawn;
        spawn.name = spawn.id = "Pack";
        spawn.spawnMode = spawn.spawnMode2 = mode;
        spawn.arrangement = EnemySpawn::Arrangement::Auto;
        spawn.multipleSpawns = {{EnemyClassType::Dire_Wolf, amount}};
        spawn.assignedSpawnPos = {40, 0, 0};
        spawn.assignedTriggerName = spawn.assignedTriggerName2 = "Horn";
        return spawn;
    }
    static Enemies Spawn(const EnemySpawn& spawn) {
        return PathPointController::SpawnEnemy(std::make_shared<EnemySpawn>(spawn), spawn.assignedSpawnPos, true);
    }
    static int Harm() { return 100000 - SummonerController::summoner->CurrentHealth(); }
    bool IsStruckWithin(float seconds) {
        const int before = Harm();
        const float end = Time::Now() + seconds;
        while (Time::Now() < end && Harm() == before) world->Run(0.1f);
        return Harm() > before;
    }
};
