#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/AnimEventController.h"
#include "battlefield/AnimEventTargetController.h"
#include "battlefield/BattleLattice.h"
#include "battlefield/DepthSorting.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SortingOrderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/input/Collider.h"
#include "records/EnemyClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"
#include "units/SummonerController.h"

namespace {
using Points = BattleLattice::Points;
using Spawn = PathPointController::Spawn;

/// A loaded stage without a running battle. Each test fills the pools, from which enemy groups take their members.
class BattlefieldTest : public testing::Test {
protected:
    ContentFolder content;
    std::optional<World> world;
    SceneInfoHandler stage;

    void SetUp() override {
        Log::Quiet(true);
        stage.sceneInfo.pathPoints.emplace_back().name = "Start";
    }
    void LoadStage() {
        content.Write("Levels/Story/Easy/Test.xml", XmlManager::SerializeObject(stage));
        world.emplace(HostEnvironment{.contentFolder = content.path});
        Object::Create("Root")->Add<MainController>();
        MainController::NextStageName("Test");
        GameController::gameController = Object::Create("Battle")->Add<GameController>();
        GameController::gameController->Enabled(false);
        Object* stageObject = Object::Create("Stage");
        stageObject->Add<SceneInfoController>();
        for (const auto& point : SceneInfoController::GetPathPoints())
            Object::Create(point->name, stageObject)->Add<PathPointController>()->AssignPathPointDetail(point);
    }
    static std::vector<EnemyController*> FillPool(EnemyClassType classType, int count) {
        std::vector<EnemyController*> pool;
        for (int i = 0; i < count; ++i) {
            Object* object = Object::Create("Enemy");
            object->tag = "Enemy";
            auto* enemy = object->Add<EnemyController>();
            enemy->classType = classType;
            enemy->Enabled(false);
            pool.push_back(enemy);
        }
        return pool;
    }
    static SummonerController* CreateSummoner(vec3 position) {
        auto* summoner = Object::Create("Summoner")->Add<SummonerController>();
        SummonerController::summoner = summoner;
        summoner->object->Position(position);
        return summoner;
    }
};
}  // namespace

// ---- triggers

TEST_F(BattlefieldTest, TriggersFiredByAListenerAreHandledBeforeTheNextListenerIsCalled) {
    using Condition = SceneInfoData::StarScoreCondition;
    stage.sceneInfo.starScoreConditions = {{.type = Condition::Type::Trigger, .triggerName = "Horn", .starAmt = 1},
                                           {.type = Condition::Type::Trigger, .triggerName = "Answer", .starAmt = 2}};
    LoadStage();
    EnemyController* boss = FillPool(EnemyClassType::Bandit_Chief, 1).front();
    EnemySpawn bossSpawn;
    bossSpawn.bossState.triggerCalls = {{"Horn", ""}, {"Answer", ""}};  // the boss is told of these two
    boss->isBoss = true;
    boss->AssignedEnemySpawn(bossSpawn);
    boss->Enabled(true);
    boss->AddToActiveEnemies();

    // Bosses are told of a trigger before its stars are counted. When this boss hears "Horn", he fires "Answer".
    // Records the number of stars at the beginning and at the end of each of his reactions.
    std::string eventLog;
    const Subscription subscription = boss->OnWaveTriggeredEvent.Listen([&](EnemyController*, const std::string& name) {
        eventLog += fmt::format("{} at {}, ", name, GameController::StarScores());
        if (name == "Horn") PathPointController::InitiateTriggerEvent("Answer");
        eventLog += fmt::format("after {} {}; ", name, GameController::StarScores());
    });
    PathPointController::InitiateTriggerEvent("Horn");
    EXPECT_EQ(eventLog, "Horn at 0, Answer at 0, after Answer 0; after Horn 2; ");
    EXPECT_EQ(GameController::StarScores(), 3);
    EXPECT_EQ(PathPointController::FiredTriggers(), (std::vector<std::string>{"Horn", "Answer"}));

    PathPointController::InitiateTriggerEvent("Horn");
    EXPECT_EQ(PathPointController::FiredTriggers().size(), 2u) << "each trigger is listed only once";
}

TEST_F(BattlefieldTest, AGroupSpawnsOnceAllItsTriggersHaveFired) {
    EnemySpawn& group = stage.sceneInfo.enemySpawns.emplace_back();
    group.name = "Wolves";
    group.arrangement = EnemySpawn::Arrangement::Auto;
    group.multipleSpawns = {{EnemyClassType::Dire_Wolf, 2}};
    group.assignedMultiTriggers = {{.triggers = {"Ford", "Hill"}}};
    LoadStage();
    FillPool(EnemyClassType::Dire_Wolf, 6);
    std::string enemyCounts;  // one digit after each trigger
    for (const char* name : {"Hill", "Hill", "Ford", "Ford", "Hill"}) {
        PathPointController::InitiateTriggerEvent(name);
        enemyCounts += std::to_string(EnemyController::enabledEnemies.Count());
    }
    EXPECT_EQ(enemyCounts, "00222");
}

// An "anim event" is a scripted event: it moves an object, plays clips and fires triggers at set times.
TEST_F(BattlefieldTest, AnAnimEventStartsWhenItsTriggersHaveFiredAndFiresItsOwn) {
    AnimEventData data;
    auto& event = data.scenes.emplace_back(AnimEventData::Scene{.name = "Test"}).animEvents.emplace_back();
    event.name = event.id = "Gate opens";
    event.staticGOPath = "Props/Gate";
    event.assignedMultiTriggers = {{.triggers = {"Key", "Lever"}}};
    event.length = 2;
    event.eventLoopCount = 1;
    event.allowedLoopType = {AnimEventData::AnimEvent::Type::Pos};
    event.posData = {{.pos = {10, 0, 0}, .time0 = 0, .time1 = 1}};
    event.triggers = {{.id = "Gate open", .time0 = 1}};
    event.disableTargetOnEventEnd = true;
    content.Write("Data/AnimEventData.xml", XmlManager::SerializeObject(data));
    LoadStage();
    GameController::gameController = nullptr;  // as on the map, where a unit is four pixels and events need no battle
    Object::Create("Events")->Add<AnimEventController>();
    AnimEventController::Init("Test");
    auto* gate = Object::Create("Gate")->Add<AnimEventTargetController>();

    constexpr float mapMiddleX = 512;
    // Records whether the gate is enabled, how far it has moved, and "!" once its trigger has fired.
    std::string gateStates;
    const auto recordGateState = [&] {
        gateStates += fmt::format("{} {:.0f}{}, ", gate->Enabled(), gate->object->LocalPosition().x - mapMiddleX,
                                  Helper::Contains(PathPointController::FiredTriggers(), "Gate open") ? "!" : "");
    };
    PathPointController::InitiateTriggerEvent("Lever");
    EXPECT_FALSE(gate->Enabled());
    PathPointController::InitiateTriggerEvent("Key");
    recordGateState();
    for (int i = 0; i < 5; ++i) {  // the event takes two seconds, and its movement is then repeated once
        world->Run(0.9f);
        recordGateState();
    }
    EXPECT_EQ(gateStates, "true 0, true 35, true 40!, true 27!, true 40!, false 40!, ");
}

// ---- enemies

TEST_F(BattlefieldTest, AGroupIsLimitedByTheSizeOfThePools) {
    LoadStage();
    const auto wolves = FillPool(EnemyClassType::Dire_Wolf, 1), bandits = FillPool(EnemyClassType::Bandit, 3);
    auto record = std::make_shared<EnemySpawn>();
    record->name = record->id = "Mob";
    record->arrangement = EnemySpawn::Arrangement::Auto;
    record->multipleSpawns = {{EnemyClassType::Dire_Wolf, 2}, {EnemyClassType::Bandit, 3}};
    record->attachedItems = {ItemType::Potion, ItemType::Ether};
    record->specialRole = EnemySpecialRole::Reinforcer;

    const vec3 position(20, 0, 10);
    const auto group = PathPointController::SpawnEnemy(record, position, /*arrangeInCircle=*/true);
    ASSERT_EQ(group, (std::vector{wolves[0], bandits[0], bandits[1], bandits[2]}));
    // "!" stands for the special role, the number for the item that the enemy carries, and "true" for an enabled enemy.
    std::string descriptions;
    for (EnemyController* enemy : group)
        descriptions += fmt::format("{}{}{}{} ", enemy->IsCaptain() ? "captain" : "",
                                    enemy->HasRole(record->specialRole) ? "!" : "",
                                    static_cast<int>(enemy->CurrentItemToCarry().itemType), enemy->Enabled());
    EXPECT_EQ(descriptions, "captain!1true 2true 0true 0true ");
    EXPECT_EQ(group.back()->object->Position(), position) << "the fourth enemy stands in the middle";
    EXPECT_NEAR(glm::distance(group.front()->object->Position(), position), 5, 0.01)
        << "the others stand in a circle around this position";

    EXPECT_TRUE(PathPointController::SpawnEnemy(record, position, /*arrangeInCircle=*/true).empty())
        << "a record spawns only once";
    FillPool(EnemyClassType::Bandit, 1);
    const auto copy = std::make_shared<EnemySpawn>(*record);
    EXPECT_EQ(PathPointController::SpawnEnemy(copy, position, /*arrangeInCircle=*/true).size(), 1u)
        << "a copy of the record counts as a new one";
}

// Chasers run after the summoner.
TEST_F(BattlefieldTest, ChasersSpawnAfterTheirDelay) {
    LoadStage();
    FillPool(EnemyClassType::Dire_Wolf, 4);
    auto record = std::make_shared<EnemySpawn>();
    record->spawnMode = EnemySpawnMode::Chaser;
    record->activeDelayTime = 2;
    record->manualEnemySets = {{.classType = EnemyClassType::Dire_Wolf, .manualPos = {3, 0, 0}}};
    record->assignedSpawnPos = {5, 0, 5};
    // The second call has no effect, because a record spawns only once.
    for (int i = 0; i < 2; ++i) PathPointController::SpawnEnemyOne(record, /*arrangeInCircle=*/true);
    world->Run(1.9f);
    EXPECT_EQ(EnemyController::enabledEnemies.Count(), 0u);
    world->Run(0.2f);
    ASSERT_EQ(EnemyController::enabledEnemies.Count(), 1u);
    EXPECT_TRUE(EnemyController::enabledEnemies.First()->IsCaptain());
}

// In an endless battle, enemies come in waves. `WaveCount(0)` starts the first wave.
TEST_F(BattlefieldTest, AnEndlessGroupThatFoundNoFreeEnemySpawnsInALaterWave) {
    EnemySpawn& pack = stage.sceneInfo.enemySpawns.emplace_back();
    pack.name = pack.id = "Pack";
    pack.spawnMode = EnemySpawnMode::Chaser;
    pack.activeDelayTime = 2;
    pack.arrangement = EnemySpawn::Arrangement::Auto;
    pack.multipleSpawns = {{EnemyClassType::Dire_Wolf, 1}};
    stage.sceneInfo.endlessMode.emplace().waves.emplace_back().spawns = {"Pack"};
    LoadStage();
    auto* endless = Object::Create("Endless")->Add<EndlessModeHandler>();
    endless->WaveCount(0);  // the pool is still empty
    world->Run(2.1f);
    FillPool(EnemyClassType::Dire_Wolf, 2);
    endless->WaveCount(1);
    world->Run(2.1f);
    EXPECT_EQ(EnemyController::enabledEnemies.Count(), 1u);
    endless->WaveCount(2);
    world->Run(2.1f);
    EXPECT_EQ(EnemyController::enabledEnemies.Count(), 1u) << "the group must not spawn again while it is on the field";
}

// An endless battle is full with 22 enemies.
TEST_F(BattlefieldTest, AFullEndlessBattleSpawnsNothingUntilAnEnemyIsGone) {
    EnemySpawn& pack = stage.sceneInfo.enemySpawns.emplace_back();
    pack.name = "Pack";
    pack.arrangement = EnemySpawn::Arrangement::Auto;
    pack.multipleSpawns = {{EnemyClassType::Dire_Wolf, 22}};
    stage.sceneInfo.endlessMode.emplace().waves.emplace_back().spawns = {"Pack", "Pack"};
    LoadStage();
    FillPool(EnemyClassType::Dire_Wolf, 44);
    auto* endless = Object::Create("Endless")->Add<EndlessModeHandler>();
    for (const int wave : {0, 1}) {
        endless->WaveCount(wave);
        EXPECT_EQ(EnemyController::enabledEnemies.Count(), 22u) << "after wave " << wave;
    }
    EnemyController::enabledEnemies.First()->Enabled(false);
    endless->WaveCount(2);
    EXPECT_EQ(EnemyController::enabledEnemies.Count(), 21u + 22u);
}

TEST_F(BattlefieldTest, AGroupMayBelongToOneWaveOfAnEndlessBattle) {
    EnemySpawn& chief = stage.sceneInfo.enemySpawns.emplace_back();
    chief.name = "Chief";
    chief.assignedTriggerName = "Wave 2";  // fires when the second wave begins
    chief.arrangement = EnemySpawn::Arrangement::Auto;
    chief.multipleSpawns = {{EnemyClassType::Bandit, 1}};
    stage.sceneInfo.endlessMode.emplace().waves.resize(2);
    LoadStage();
    FillPool(EnemyClassType::Bandit, 2);
    auto* endless = Object::Create("Endless")->Add<EndlessModeHandler>();
    endless->WaveCount(0);
    EXPECT_EQ(EnemyController::enabledEnemies.Count(), 0u);
    for (int wave = 1; wave < 4; ++wave) {
        endless->WaveCount(wave);
        EXPECT_EQ(EnemyController::enabledEnemies.Count(), 1u) << "after wave " << wave;
    }
}

// ---- battle points, the places where characters stand in a fight

TEST_F(BattlefieldTest, BattlePointsFollowTheSummonerAndAreAvailableOnlyInAFight) {
    LoadStage();
    SummonerController* summoner = CreateSummoner({100, 0, -20});
    BattleLattice lattice;
    constexpr float radiusX = 30, radiusZ = 21;  // all points lie in this ellipse
    lattice.CalculateBattlePoints_Local(radiusX);
    lattice.CalculateBattlePoints_Global();
    EXPECT_EQ(lattice.GetBattlePoint(0)->globalPos, summoner->object->Position());
    EXPECT_FALSE(lattice.GetBattlePoint(summoner->object->Position()))
        << "her own position must not be offered to others";
    for (const auto& point : lattice.BattlePoints())
        EXPECT_LE(std::hypot(point->localPos.x / radiusX, point->localPos.z / radiusZ), 1.0001f);

    constexpr float anyDistance = 0;  // 0 means no limit for the distance from the summoner
    EXPECT_TRUE(lattice.GetAvailableBattlePoints(anyDistance).empty()) << "she has not stopped for a fight yet";
    const Points around = lattice.GetSurroundBattlePoints_Summoner();
    ASSERT_EQ(around.size(), 4u);
    summoner->SurroundPoints(around);  // she stops for a fight
    const Points available = lattice.GetAvailableBattlePoints(anyDistance);
    EXPECT_EQ(available.size(), lattice.BattlePoints().size() - 5);  // all but her own and the four around her

    BattlePoint leftPoint({-1, 0, 0}), rightPoint({1, 0, 0});
    EXPECT_EQ(BattleLattice::GetNearestBattlePoint(vec3(0), {&rightPoint, &leftPoint}), &rightPoint)
        << "the first of two equally near points";

    const float rowSpacing = BattleLattice::bPDist_ver;
    const vec3 pointAbove = summoner->object->Position() + vec3(0, 0, 2 * rowSpacing);
    BattlePoint* nearest = lattice.GetNearestBattlePoint(pointAbove, anyDistance, Points());
    EXPECT_EQ(nearest, lattice.GetBattlePoint(pointAbove));
    nearest->occupier = summoner->object;
    EXPECT_EQ(lattice.GetNearestBattlePoint(pointAbove, anyDistance, Points()),
              lattice.GetBattlePoint(pointAbove + vec3(0, 0, 2 * rowSpacing)))
        << "the nearest point is occupied now, so the next one is returned";
    const BattlePoint* pointBelowLeft = lattice.GetNearestBattlePoint(
        pointAbove, anyDistance, /*requiredSideX=*/-1, /*requiredSideZ=*/-1, /*alsoAllowedPoint=*/nullptr);
    EXPECT_TRUE(pointBelowLeft->globalPos.x < pointAbove.x && pointBelowLeft->globalPos.z < pointAbove.z);

    EXPECT_EQ(lattice.GetSurroundBattlePoints_Hex(lattice.GetBattlePoint(0), /*rowsAbove=*/-3).size(), 6u)
        << "a number below 1 counts as 1";
}

// ---- drawing order

TEST_F(BattlefieldTest, AMovingFigureIsSortedWithThoseThatItTouches) {
    LoadStage();
    DepthSorting sorting;
    std::vector<Object*> figures;
    for (const vec3 position :
         {vec3(0, 0, 10), vec3(3, 0, 20), vec3(5, 0, 20.005f), vec3(6, 0, 28), vec3(6, 0, 28), vec3(90, 0, 0)}) {
        figures.push_back(Object::Create("Figure"));
        figures.back()->Position(position);
        figures.back()->Add<BoxCollider>()->size = {10, 1, 12};
    }
    world->Frame();  // the figures touch each other before they take part in the sorting, like enemies in a pool
    std::vector<GroupSpriteController*> groups;
    for (Object* figure : figures) {
        DepthSorting::AddCharacter(figure);
        groups.push_back(figure->Get<GroupSpriteController>());
    }
    world->Frames(2);
    const auto sortingOrders = [&] {
        std::string text;
        for (GroupSpriteController* group : groups)
            text += std::to_string(group->CachedSortingOrderController()->SortingOrder()) + " ";
        return text;
    };
    sorting.AutoAlignCharacters20();
    EXPECT_EQ(sortingOrders(), "0 0 0 0 0 0 ") << "no figure moves";
    sorting.AddToMovingSprites(groups[0]);  // touches the two figures at 28 only through those between
    sorting.AutoAlignCharacters20();
    EXPECT_EQ(sortingOrders(), "61 56 51 41 46 0 ");

    // The search starts at the moving figure, but figures in the same place keep their order.
    sorting.RemoveFromMovingSprite(groups[0]);
    sorting.AddToMovingSprites(groups[4]);
    sorting.AutoAlignCharacters20();
    EXPECT_EQ(sortingOrders(), "61 56 51 41 46 0 ");

    // In a crowd, all figures are sorted, by where they are drawn. The last figure is now drawn in front of the others.
    groups[5]->CachedSortingOrderController()->DrawOffset({-80, 0, 5});
    sorting.isCrowded = true;
    sorting.AutoAlignCharacters20();
    EXPECT_EQ(sortingOrders(), "61 56 51 41 46 66 ");

    groups[1]->object->Position({-50, 0, 0});
    world->Frame();
    EXPECT_EQ(groups[1]->CachedSortingOrderController()->SortingOrder(), 40)
        << "a figure that no longer touches any other is drawn behind the sorted ones";
}
