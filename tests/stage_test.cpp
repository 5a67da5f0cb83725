/*
 * Checks stage data and battle rules by calling the controllers directly and comparing their
 * answers with numbers worked out by hand. The stage tests share a fixture that writes one stage
 * as XML, builds a world on it and lets SceneInfoController load it; they then query static
 * functions, some of which change state when they answer. The endless mode test also drives the
 * world frame by frame to time the waves. The fighting tests need no stage: they feed plain
 * records and a clock to the code.
 */
#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/GameTime.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "engine/World.h"
#include "records/AilmentDetail.h"
#include "records/PlayerClassType.h"

// The data of a stage, its endless waves, the rules of damage that both sides share, and the battle's clock.

namespace {

// Omitted elements matter as much as written ones: the spawn groups without spawnMode are found as
// Ambush, and the Rogue without summonable cannot be summoned. Two groups share the name Wolves,
// the first of them disabled, so a lookup by name has to pick the right one.
const char* const STAGE_XML = R"(
<SceneInfoHandler><sceneInfo>
  <sceneName>Ford</sceneName>
  <pathPoints>
    <PathPoint><name>Start</name></PathPoint>
    <PathPoint><name>Bank</name><position><x>40</x><y>9</y><z>0</z></position><pathPointType>End</pathPointType></PathPoint>
  </pathPoints>
  <enemySpawns>
    <EnemySpawn><name>Wolves</name><disabled>true</disabled></EnemySpawn>
    <EnemySpawn><name>Wolves</name><assignedTriggerName>Howl</assignedTriggerName>
      <multipleSpawns><MultipleSpawn><classType>Dire_Wolf</classType><amount>2</amount></MultipleSpawn></multipleSpawns></EnemySpawn>
    <EnemySpawn><name>Late Wolves</name><assignedTriggerName>Howl</assignedTriggerName>
      <specialRole>Reinforcement</specialRole></EnemySpawn>
    <EnemySpawn><name>Pack</name><spawnMode>Buffer</spawnMode><assignedTriggerName2>Wolves</assignedTriggerName2></EnemySpawn>
  </enemySpawns>
  <npcSpawns><NPCSpawn><name>Miller</name><spawnTrigger>Bank</spawnTrigger></NPCSpawn></npcSpawns>
  <allowedUnits>
    <AllowedUnit><classType>Knight</classType><summonable>true</summonable><maxLevel>3</maxLevel></AllowedUnit>
    <AllowedUnit><classType>Archer</classType><summonable>true</summonable><maxLevel>2</maxLevel></AllowedUnit>
    <AllowedUnit><classType>Rogue</classType><maxLevel>2</maxLevel></AllowedUnit>
  </allowedUnits>
  <cardUnlocks><CardUnlock><classType>Archer</classType><spawnType>Item</spawnType></CardUnlock></cardUnlocks>
  <lockMap><isLock>true</isLock><unlockTrigger>Bank</unlockTrigger></lockMap>
  <endlessMode><isEndless>true</isEndless><intervalMin>5</intervalMin><intervalMax>20</intervalMax>
    <intervalDecay>2</intervalDecay><intervalDecayCond>3</intervalDecayCond></endlessMode>
</sceneInfo></SceneInfoHandler>)";

class StageTest : public testing::Test {
protected:
    // Must stay above the world: members are initialized in the order of their declaration, and
    // the world's initializer writes the stage into this folder and passes on its path.
    ContentFolder content;
    World world{CreateEnvironment()};
    Object* stageObject = nullptr;

    HostEnvironment CreateEnvironment() {
        content.Write("Levels/Story/Easy/Ford.xml", STAGE_XML);
        return {.contentFolder = content.path};
    }
    // The stage name has to be set before SceneInfoController is added, because the tests read
    // Ford's data without running a frame first.
    void SetUp() override {
        Log::Quiet(true);
        Object::Create("Root")->Add<MainController>();
        MainController::NextStageName("Ford");
        stageObject = Object::Create("Stage");
        stageObject->Add<SceneInfoController>();
    }
};

}  // namespace

TEST_F(StageTest, ReturnsTheDataOfTheStage) {
    EXPECT_EQ(SceneInfoController::CurrentSceneName(), "Ford");
    EXPECT_EQ(SceneInfoController::GetNearestPathPoint(vec3(30, 500, 0))->name, "Bank") << "height must be ignored";
    EXPECT_EQ(SceneInfoController::EndPoint()->name, "Bank");
    // The level limit is also given for a class that cannot be summoned.
    EXPECT_EQ(SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Rogue), 2);

    // The group comes from the second Wolves entry, yet its two Dire_Wolf are gone, because Pack
    // names Wolves in assignedTriggerName2.
    const auto wolves = SceneInfoController::GetEnemySpawn("Wolves");
    EXPECT_TRUE(wolves->multipleSpawns.empty())
        << "a Buffer group turns into these wolves, so they do not spawn by themselves";
    const std::set<std::string> howlTrigger = {"Howl"}, unknownTrigger = {"Bark"};
    EXPECT_EQ(SceneInfoController::GetEnemySpawns(EnemySpawnMode::Ambush, howlTrigger), std::vector{wolves})
        << "reinforcements must be left out";
    EXPECT_TRUE(SceneInfoController::GetEnemySpawns(EnemySpawnMode::Ambush, unknownTrigger).empty());

    // One frame runs after Destroy before the checks. From then on the static functions have no
    // stage to read and must return empty values instead of the old data.
    stageObject->Destroy();
    world.Frame();
    EXPECT_EQ(SceneInfoController::CurrentSceneName(), "");
    EXPECT_TRUE(SceneInfoController::EnemySpawns().empty());
}

TEST_F(StageTest, ReturnsNpcsAndCardUnlocksOnlyOnce) {
    // Asking for the NPCs of a trigger uses them up: Miller is returned once, and the same
    // question then gives an empty list.
    EXPECT_EQ(SceneInfoController::GetNPCSpawns("Bank").size(), 1u);
    EXPECT_TRUE(SceneInfoController::GetNPCSpawns("Bank").empty());

    EXPECT_TRUE(SceneInfoController::IsAllowed(PlayerClassType::Knight));
    EXPECT_FALSE(SceneInfoController::IsAllowed(PlayerClassType::Archer))
        << "the player must win the archer's card during the battle";
    EXPECT_FALSE(SceneInfoController::IsAllowed(PlayerClassType::Rogue))
        << "the stage does not let the player summon a rogue";

    // Despite its name, `GetCardUnlock` unlocks the next card that the player gets in this way, and returns it.
    using enum SceneInfoData::CardUnlock::SpawnType;
    EXPECT_FALSE(SceneInfoController::GetCardUnlock(Direct));
    EXPECT_EQ(SceneInfoController::GetCardUnlock(Item)->classType, PlayerClassType::Archer);
    EXPECT_FALSE(SceneInfoController::GetCardUnlock(Item));
    EXPECT_TRUE(SceneInfoController::ClassUnlocked(PlayerClassType::Archer));

    // The camera is locked until the trigger "Bank" fires.
    SceneInfoController::CheckMapLock("Start");
    EXPECT_TRUE(SceneInfoController::LockMap().isLock);
    SceneInfoController::CheckMapLock("Bank");
    EXPECT_FALSE(SceneInfoController::LockMap().isLock);
}

TEST_F(StageTest, EndlessWavesComeFasterUntilTheIntervalStartsAgain) {
    GameController::gameController = Object::Create("Game")->Add<GameController>();
    GameController::GameState(GameController::State::Start);
    auto* endlessMode = stageObject->Add<EndlessModeHandler>();
    endlessMode->Enabled(true);

    std::vector<int> waveIntervals;
    // Collects 27 entries, so that index 25, the last one checked, exists.
    for (int secondsWaited = 0; waveIntervals.size() < 27; ++secondsWaited) {
        const int waveCountBefore = endlessMode->WaveCount();
        for (int frame = 0; frame < 10; ++frame) world.Frame(0.1f);  // one second
        // The exchange stores the seconds and sets the counter to 0, which the loop's increment
        // turns into 1 before the next second runs. Later entries are therefore exact, while the
        // first, counted from 0, is one too small; the checks begin at index 1.
        if (endlessMode->WaveCount() != waveCountBefore) waveIntervals.push_back(std::exchange(secondsWaited, 0));
    }
    // The first interval is 20 seconds. After every third wave, it falls by two seconds. When it would be shorter than
    // 5 seconds, it starts again at 20.
    EXPECT_EQ(waveIntervals[1], 20);
    EXPECT_EQ(waveIntervals[4], 18);
    EXPECT_EQ(waveIntervals[24], 6);
    EXPECT_EQ(waveIntervals[25], 20);
}

TEST(Fighting, DefenceWeakensAHit) {
    World world;
    struct Case {
        int damage;
        float defense, magicDefense;
        CombatType combatType;
        int expectedDamage;
    };
    using enum CombatType;
    // Defence is the share of damage taken away: 100 * (1 - 0.25) = 75, and 10 * 0.85 = 8.5
    // becomes 8. A negative defence adds damage, one above 1 must not heal, True damage ignores
    // both defences, and negative damage counts as 0.
    for (const Case& testCase : {Case{100, 0.25f, 0, Physical, 75},
                                 {10, 0, 0.15f, Magic, 8},
                                 {10, -0.5f, 0, Physical, 15},
                                 {50, 1.5f, 0, Physical, 0},
                                 {50, 1, 1, True, 50},
                                 {-5, 0, 0, Static, 0}}) {
        CharacterDetail target;
        target.baseDefense = testCase.defense;
        target.baseMagDefense = testCase.magicDefense;
        EXPECT_EQ(GameController::ModifiedAttack(target, testCase.damage, testCase.combatType), testCase.expectedDamage)
            << "damage " << testCase.damage << " of the type " << ToText(testCase.combatType);
    }

    CharacterDetail attacker, evader;
    attacker.baseAccuracy = 0.9f;
    evader.baseEvadeRate = 0.2f;
    evader.baseEvadeRate_range = 1;
    // Evasion is subtracted from accuracy, with a separate rate for ranged attacks: 0.9 - 0.2 =
    // 0.7 for melee, while 0.9 - 1 would be negative and is raised to 0.
    EXPECT_FLOAT_EQ(GameController::AccuracyFilter(AttackType::Melee, attacker, evader), 0.7f);
    EXPECT_EQ(GameController::AccuracyFilter(AttackType::Range, attacker, evader), 0);
}

TEST(Fighting, TheClockShowsMinutesSecondsAndTenths) {
    GameTime time;
    time.Total(125.37f);
    // 125.37 seconds are 2 * 60 + 5 seconds and a rest of 0.37, of which MilliSeconds gives the
    // tenths, cut off to 3.
    EXPECT_EQ(time.Minutes(), 2);
    EXPECT_EQ(time.Seconds(), 5);
    EXPECT_EQ(time.MilliSeconds(), 3);
}
