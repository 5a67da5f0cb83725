#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Screen.h"
#include "units/ActiveSkill_Heal.h"
#include "units/HealController.h"
#include "units/StarfallController.h"
#include "units/SummonerController.h"
#include "units/TrapController.h"
#include "units/UnitController.h"

// The summoner in a small battle of her own: a long way, two knights in the pool, and two wolves far off. Every clip
// takes a second.

namespace {
using Stay = PathPoint::StayInBattleCondition;

const char* const PREFABS[][2] = {
    {"Prefabs/Player/Summoner.xml", R"(
<Object tag="Player" layer="Player">
  <BoxCollider size="10 6 12"/>
  <SummonerController speed="10" visionRadius="60" moveRangeRadius="45" _battlePointRange="50" attackRadius="10"
                      summonWheel="Wheel">
    <characterDetail accuracy="1" coolDownSpeed="2" coolDownSpeed_range="2" healthRegenPercentage="-0.0001"/>
    <skills>
      <Skill type="Heal" manaCost="5" effect="10.9" effectRadius="20" spellCastRadius="60" stayActiveTime="2.5"
             timeToCoolDown="40"/>
      <Skill type="AoE" manaCost="20" effect="25" effectRadius="20" timeToCoolDown="30"/>
      <Skill type="Trap" manaCost="15" effect="40" effectRadius="20" stayActiveTime="0.5" timeToCoolDown="80"/>
    </skills>
  </SummonerController>
  <UpgradeController><levelUps><LevelUp toLevel="2" manaRequired="10"/></levelUps></UpgradeController>
  <Object name="Sprite"><AnimatedSprite collection="Things" clip="Idle"/></Object>
  <Object name="Wheel"><Object name="Sprite"><AnimatedSprite collection="Things" clip="Idle"/></Object></Object>
</Object>)"},
    {"Prefabs/Player/Knight.xml", R"(
<Object tag="Player" layer="Player">
  <BoxCollider size="10 6 12"/>
  <UnitController classType="Knight" speed="20" attackRadius="9" aggroRadius="25" visionRadius="25">
    <characterDetail health="100" mana="10" attackValueRange="10 10" accuracy="2" coolDownSpeed="1"
                     coolDownSpeed_range="1" healthRegenPercentage="-0.0001"/>
    <attackAnimFramePresets><AnimFramePreset animName="Attack" framePresets="4"/></attackAnimFramePresets>
  </UnitController>
  <Object name="Sprite"><AnimatedSprite collection="Things" clip="Idle"/></Object>
</Object>)"},
    {"Prefabs/Enemy/Dire_Wolf.xml", R"(
<Object tag="Enemy" layer="Enemy">
  <EnemyController classType="Dire_Wolf" speed="10" attackRadius="10" visionRadius="60">
    <enemyDetail health="100" accuracy="-1" defense="-0.0001" evadeRate="-1" coolDownSpeed="1" coolDownSpeed_range="1"/>
  </EnemyController>
  <Object name="Sprite"><AnimatedSprite collection="Things" clip="Idle"/></Object>
</Object>)"},
    {"Prefabs/Skill/Heal.xml", R"(
<Object>
  <HealController/>
  <Object name="Heal Effect"><AnimatedSprite collection="Things"/></Object>
</Object>)"},
    {"Prefabs/Skill/Starfall.xml", R"(
<Object>
  <StarfallController aim_container="Aim"/>
  <Object name="Starfall Main"><AnimatedSprite collection="Things"/></Object>
  <Object name="Aim">
    <Object name="Circle"><AnimatedSprite collection="Things"/></Object>
    <Object name="Runes"><AnimatedSprite collection="Things"/></Object>
  </Object>
</Object>)"},
    {"Prefabs/Skill/Trap.xml", R"(
<Object>
  <TrapController spawnDelay="2"/>
  <Object name="Bottom Sprite"><AnimatedSprite collection="Things"/></Object>
  <Object name="Top Sprite"><AnimatedSprite collection="Things"/></Object>
</Object>)"},
};

// A battle without the game's root has a stage without a name.
const char* const STAGE = R"(
<SceneInfoHandler><sceneInfo>
  <summonerInitialHealth>100</summonerInitialHealth><summonerInitialMana>100</summonerInitialMana>
  <summonerMaxLevelUpgrade>4</summonerMaxLevelUpgrade><maxExpPoints>10</maxExpPoints>
  <allowedUnits>
    <AllowedUnit><classType>Knight</classType><summonable>true</summonable><maxLevel>5</maxLevel></AllowedUnit>
  </allowedUnits>
  <pathPoints>
    <PathPoint><name>Start</name><pathPointType>Start</pathPointType></PathPoint>
    <PathPoint><name>Goal</name><position><x>9000</x><y>0</y><z>0</z></position><pathPointType>End</pathPointType></PathPoint>
  </pathPoints>
  <enemySpawns><EnemySpawn>
    <name>Wolves</name><id>Wolves</id><spawnMode>Blockage</spawnMode><arrangement>Auto</arrangement>
    <multipleSpawns><MultipleSpawn><classType>Dire_Wolf</classType><amount>2</amount></MultipleSpawn></multipleSpawns>
    <assignedSpawnPos><x>3000</x><y>0</y><z>0</z></assignedSpawnPos>
  </EnemySpawn></enemySpawns>
  <gameAssets>
    <GameAsset><name>Summoner</name><path>Player/</path></GameAsset>
    <GameAsset><name>Knight</name><path>Player/</path></GameAsset>
    <GameAsset><name>Knight</name><path>Player/</path></GameAsset>
    <GameAsset><name>Dire_Wolf</name><path>Enemy/</path></GameAsset>
    <GameAsset><name>Dire_Wolf</name><path>Enemy/</path></GameAsset>
    <GameAsset><name>Starfall</name><path>Skill/</path></GameAsset>
    <GameAsset><name>Trap</name><path>Skill/</path></GameAsset>
  </gameAssets>
</sceneInfo></SceneInfoHandler>)";

class SummonerTest : public testing::Test {
protected:
    ContentFolder content;
    std::optional<World> world;

    void SetUp() override {
        Log::Quiet(true);  // of what this stage does without
        const Photo dot{1, 1, {255, 255, 255}};
        content.Write("Collections/Things.png", dot.ToPng());
        std::string clips;
        for (const char* clip : {"Idle", "Walk", "Ghost", "Battle Idle", "Battle Walk", "Attack", "Summon", "Dismiss",
                                 "Raise Weapon", "Keep Weapon", "Heal Summon", "Heal Summon Loop", "Starfall",
                                 "Starfall Explosion", "Starfall Ground Drops", "Trap Summon", "Trap Explode Bottom"})
            clips += fmt::format(
                R"({}{{"name": "{}", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0, 0, 0, 0, 0, 0]}})",
                clips.empty() ? "" : ", ", clip);
        content.Write("Collections/Things.json",
                      R"({"name": "Things", "scale": 1, "pages": ["Things.png"], "frames": [
            {"name": "Whole", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}], "clips": [)" +
                          clips + "]}");
        for (const auto& [path, text] : PREFABS) content.Write(path, text);
        content.Write("Levels/Story/Easy/.xml", STAGE);

        world.emplace(Surroundings{.content = content.path});
        Object::Create("Battle")->Add<GameController>()->Init();
        for (int frame = 0; frame < 600 && !GameController::GameLoaded(); ++frame) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();
        world->Run(5);  // it opens
        GameController::GameState(GameController::State::Ready);
        GameController::GameState(GameController::State::Start);
        world->Frame();
        ASSERT_EQ(EnemyController::enabledEnemies.Count(), 2u);
    }

    static void Summon(int slot) {
        PlayerController::SummonFollower(PlayerClassType::Knight, SummonerController::GetSummonSlots()[slot].get(),
                                         nullptr);
    }
    /// Chooses a skill and uses it there, as a finger does.
    static void Use(Skill::Type type, vec3 place) {
        SummonerController::CurrentActiveSkill(type);
        SummonerController::SetupActiveSkill(place);
        SummonerController::SetTargetForSkill(place);
    }
    /// From now on nobody moves.
    static void Freeze() { GameController::GameState(GameController::State::Prepare); }
    static std::vector<EnemyController*> Wolves() {
        std::vector<EnemyController*> wolves;
        for (EnemyController* wolf : EnemyController::enabledEnemies.All()) wolves.push_back(wolf);
        return wolves;
    }
};
}  // namespace

// ---- slots, mana, experience

TEST_F(SummonerTest, ALevelBringsAnotherPlaceOnTheWheel) {
    const auto places = [] {
        std::string text;
        for (const auto& slot : SummonerController::GetSummonSlots())
            text += fmt::format("{:.0f},{:.0f} ", slot->transform->LocalPosition().x + 0.0f,
                                slot->transform->LocalPosition().z);
        return text;
    };
    EXPECT_EQ(places(), "0,13 11,-6 -11,-6 ");

    SummonerController::summoner->life.levelUpCostMultiplier = 1.5f;
    SummonerController::Mana(14);
    SummonerController::LevelUp_Summoner();
    EXPECT_FALSE(SummonerController::IsLevellingUp());
    SummonerController::Mana(15);
    SummonerController::LevelUp_Summoner();
    SummonerController::Mana(15);
    SummonerController::LevelUp_Summoner();  // one at a time
    EXPECT_EQ(SummonerController::Mana(), 15);
    world->Run(5);
    EXPECT_EQ(SummonerController::Level(), 2);
    ASSERT_EQ(SummonerController::GetSummonSlots().size(), 4u);
    EXPECT_NEAR(SummonerController::GetSummonSlots()[1]->transform->LocalPosition().x, 12.8f, 0.01f);
    EXPECT_FALSE(SummonerController::CanUpgrade()) << "there is no further level";
}

TEST_F(SummonerTest, WhoeverWasPaidForComes) {
    Summon(0);
    world->Frames(2);
    Summon(1);
    EXPECT_EQ(SummonerController::Mana(), 80);
    Summon(2);  // nobody is left
    EXPECT_EQ(SummonerController::Mana(), 80);
    world->Run(5);
    EXPECT_EQ(PlayerController::enabledFollowers.Count(), 2u);
    EXPECT_FALSE(SummonerController::IsSummoning());
    EXPECT_EQ(SummonerController::summoner->CurrentState(), PlayerController::State::WalkWithSummoner);

    const auto& slots = SummonerController::GetSummonSlots();
    PlayerController* first = PlayerController::UnitWithSummonSlot(slots[0].get());
    SummonerController::ReposUnit(first, slots[1].get());
    world->Run(2);
    EXPECT_EQ(PlayerController::UnitWithSummonSlot(slots[1].get()), first);
    EXPECT_TRUE(PlayerController::UnitWithSummonSlot(slots[0].get())) << "they change places";
}

TEST_F(SummonerTest, ManaAndExperienceKeepWithinTheirBounds) {
    SummonerController::IncrementMana(20);
    SummonerController::DecrementMana(500);
    EXPECT_EQ(SummonerController::Mana(), 0);
    EXPECT_EQ(SummonerController::TotalMana(), 120);
    SummonerController::EXP(99);
    EXPECT_EQ(SummonerController::EXP(), 10);
    SummonerController::EXP(-1);
    EXPECT_EQ(SummonerController::EXP(), 0);
    SummonerController::summoner->IsDead(true);
    SummonerController::IncrementMana(20);
    EXPECT_EQ(SummonerController::TotalMana(), 120);
}

// ---- her way

TEST_F(SummonerTest, SheStaysAsLongAsThePointWants) {
    const auto wait = [](Stay::Mode mode) {
        Stay condition;
        condition.mode = mode;
        condition.stayTime = 2;
        condition.triggers = {"Horn", "Drum"};
        condition.moveRangeExpand = 10;
        return condition;
    };
    SummonerController::StayInBattle(wait(Stay::Mode::ByEnemySpawns));
    EXPECT_FALSE(SummonerController::canStayInBattle()) << "nobody has to be defeated";

    SummonerController::StayInBattle(wait(Stay::Mode::ByTime));
    EXPECT_EQ(SummonerController::MoveRangeRadius(), 55);
    world->Run(1.9f);
    EXPECT_TRUE(SummonerController::canStayInBattle());
    EXPECT_TRUE(SummonerController::IsEngaged());
    world->Run(0.2f);
    EXPECT_FALSE(SummonerController::canStayInBattle());
    EXPECT_EQ(SummonerController::MoveRangeRadius(), 45);

    SummonerController::StayInBattle(wait(Stay::Mode::ByTrigger));
    for (const char* trigger : {"Horn", "Horn", "", "Bell"})
        SummonerController::CheckCanStayInBattle(Stay::Mode::ByTrigger, trigger);
    EXPECT_TRUE(SummonerController::canStayInBattle());
    SummonerController::CheckCanStayInBattle(Stay::Mode::ByTrigger, "Drum");
    EXPECT_FALSE(SummonerController::canStayInBattle());

    world->Run(6);
    const float before = SummonerController::summoner->object->Position().x;
    world->Run(1);
    EXPECT_NEAR(SummonerController::summoner->object->Position().x - before, 10, 0.5f) << "and walks on";
}

// ---- her skills

TEST_F(SummonerTest, RegenHealsWhoeverStandsInTheCircle) {
    Summon(0);
    world->Run(4);
    PlayerController* knight = PlayerController::enabledFollowers.First();
    ASSERT_TRUE(knight);
    PlayerController* summoner = SummonerController::summoner;
    Freeze();
    knight->CurrentHealth(10);
    summoner->CurrentHealth(10);
    const vec3 place = summoner->object->Position() + vec3(0, 0, 16);  // within the width, but not within the depth
    knight->object->Position(place);

    Use(Skill::Type::Heal, place);
    EXPECT_EQ(SummonerController::Mana(), 90) << "it costs nothing";
    world->Run(5);
    EXPECT_EQ(knight->CurrentHealth(), 40) << "once, and in each of two rounds";
    EXPECT_EQ(summoner->CurrentHealth(), 10);
    EXPECT_FALSE(HealController::healController->Enabled());
}

TEST_F(SummonerTest, StarfallHitsAnEllipse) {
    Freeze();
    const auto wolves = Wolves();
    const vec3 place(1000, 0, 0);
    wolves[0]->object->Position(place + vec3(19, 0, 0));
    wolves[1]->object->Position(place + vec3(0, 0, 19));
    int hit = -1;
    const Subscription listens = StarfallController::onStarfall.Listen([&hit](int count) { hit = count; });
    Use(Skill::Type::AoE, place);
    EXPECT_EQ(SummonerController::Mana(), 80);
    SummonerController::CurrentActiveSkill(Skill::Type::AoE);
    EXPECT_FALSE(SummonerController::IsSelectingTargetForSkill()) << "it cools down";
    world->Run(1);
    EXPECT_EQ(wolves[0]->enemyDetail.health, 75);
    EXPECT_EQ(wolves[1]->enemyDetail.health, 100);
    EXPECT_EQ(hit, 1);
}

TEST_F(SummonerTest, ATrapCatchesMoreThanItsEdgeFeels) {
    const auto wolves = Wolves();
    const vec3 place(1000, 0, 0);
    const auto healthAfter = [&](float seconds, float first, float second) {
        wolves[0]->object->Position(place + vec3(first, 0, 0));
        wolves[1]->object->Position(place + vec3(second, 0, 0));
        world->Run(seconds);
        return wolves[0]->enemyDetail.health + wolves[1]->enemyDetail.health;
    };
    Freeze();
    Use(Skill::Type::Trap, place);
    EXPECT_EQ(SummonerController::Mana(), 85);
    // The only one lies planted: nothing is lost.
    Skill* skill = SummonerController::GetSkillByType(Skill::Type::Trap);
    skill->coolDownTimer = 0;
    Use(Skill::Type::Trap, place);
    EXPECT_EQ(SummonerController::Mana(), 85);
    EXPECT_EQ(skill->coolDownTimer, 0);

    for (EnemyController* wolf : wolves) wolf->CanMove(true);
    EXPECT_EQ(healthAfter(1.9f, 0, 15), 200) << "it is not armed yet";
    EXPECT_EQ(healthAfter(2, 12, 15), 200) << "they only walk past";
    wolves[0]->CanMove(false);
    EXPECT_EQ(healthAfter(2, 5, 15), 200) << "whoever cannot move sets nothing off";
    wolves[0]->CanMove(true);
    EXPECT_EQ(healthAfter(0.4f, 5, 15), 200) << "the fuse burns";
    EXPECT_EQ(healthAfter(2, 15, 15), 120) << "both are near enough to be hurt";
}

TEST_F(SummonerTest, AHealerTreatsTheWeakest) {
    const auto add = [](int health) {
        auto* unit = Object::Create("Patient")->Add<UnitController>();
        unit->classType = PlayerClassType::Knight;
        unit->characterDetail.health = health;
        unit->characterDetail.baseHealth = 100;
        PlayerController::enabledFollowers.Join(unit);
        return unit;
    };
    PlayerController *strong = add(90), *healer = add(50), *weak = add(30);
    auto* skill = healer->object->Add<ActiveSkill_Heal>();
    skill->healTarget = ActiveSkill_Heal::HealTarget::Others;
    skill->healPercentage = 0.125f;  // 12.5: to the even neighbour
    skill->healTargetAmt = 2;
    EXPECT_EQ(skill->UseSkill(healer), std::vector{weak}) << "the healer takes up a place";
    EXPECT_EQ(weak->CurrentHealth(), 42);
    EXPECT_EQ(strong->CurrentHealth(), 90);
    skill->healTargetAmt = 3;
    skill->healTargetRadius = 10;
    weak->object->Position({0, 0, 8});
    skill->healTarget = ActiveSkill_Heal::HealTarget::Both;
    EXPECT_EQ(skill->UseSkill(healer), (std::vector{healer, strong})) << "the others are too far away";
}
