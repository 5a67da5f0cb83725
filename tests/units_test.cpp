#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"
#include "units/UpgradeController.h"

// Units in a small battle of their own: a summoner on a short way, two knights, and a wolf that bars it.

namespace {
constexpr float FRAME = 1.0f / 60;

// Who strikes always hits, and always for 10. Each clip has ten frames a second, and an attack hits with its fourth.
const char* const PREFABS[][2] = {
    {"Prefabs/Player/Summoner.xml", R"(
<Object tag="Player" layer="Player">
  <BoxCollider size="10 6 12"/>
  <SummonerController speed="10" visionRadius="60" moveRangeRadius="45" moveRangeExtra="5" _battlePointRange="50"
                      attackRadius="10" aggroRadius="25" summonWheel="Wheel">
    <characterDetail accuracy="1" coolDownSpeed="2" coolDownSpeed_range="2"/>
  </SummonerController>
  <Object name="Sprite"><AnimatedSprite collection="Fighter" clip="Idle"/></Object>
  <Object name="Wheel"><Object name="Sprite"><AnimatedSprite collection="Fighter" clip="Idle"/></Object></Object>
</Object>)"},
    {"Prefabs/Player/Knight.xml", R"(
<Object tag="Player" layer="Player">
  <BoxCollider size="10 6 12"/>
  <UnitController classType="Knight" unitCategory="Warrior" speed="20" attackRadius="9" aggroRadius="25" aggroLevel="1"
                  visionRadius="25" visionRadiusSmall="15">
    <characterDetail health="100" mana="10" attackValueRange="10 10" accuracy="2" criticalRate="-1" doubleAccuracy="-1"
                     coolDownSpeed="1" coolDownSpeed_range="1" healthRegenPercentage="0.25" reviveRequirement="0.5"/>
    <attackAnimFramePresets><AnimFramePreset animName="Attack" framePresets="4"/></attackAnimFramePresets>
  </UnitController>
  <UpgradeController><levelUps>
    <LevelUp toLevel="2" manaRequired="5">
      <upgrades><UpgradeSetting type="Health" valueType="Replace" value="120"/></upgrades>
    </LevelUp>
    <LevelUp toLevel="3" manaRequired="10"/>
  </levelUps></UpgradeController>
  <Object name="Sprite"><AnimatedSprite collection="Fighter" clip="Idle"/></Object>
</Object>)"},
    {"Prefabs/Enemy/Dire_Wolf.xml", R"(
<Object tag="Enemy" layer="Enemy">
  <BoxCollider center="0 2 4" size="19 4 10"/>
  <EnemyController classType="Dire_Wolf" speed="10" attackRadius="10" visionRadius="60">
    <enemyDetail health="1000" accuracy="-1" defense="-0.0001" evadeRate="-1" coolDownSpeed="1" coolDownSpeed_range="1"/>
  </EnemyController>
  <Object name="Sprite"><AnimatedSprite collection="Fighter" clip="Idle"/></Object>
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
    <PathPoint><name>Goal</name><position><x>900000</x><y>0</y><z>0</z></position><pathPointType>End</pathPointType></PathPoint>
  </pathPoints>
  <enemySpawns><EnemySpawn>
    <name>Wolf</name><id>Wolf</id><spawnMode>Blockage</spawnMode>
    <multipleSpawns><MultipleSpawn><classType>Dire_Wolf</classType><amount>1</amount></MultipleSpawn></multipleSpawns>
    <assignedSpawnPos><x>3000</x><y>0</y><z>0</z></assignedSpawnPos><arrangement>Auto</arrangement>
  </EnemySpawn></enemySpawns>
  <gameAssets>
    <GameAsset><name>Summoner</name><path>Player/</path></GameAsset>
    <GameAsset><name>Knight</name><path>Player/</path></GameAsset>
    <GameAsset><name>Knight</name><path>Player/</path></GameAsset>
    <GameAsset><name>Dire_Wolf</name><path>Enemy/</path></GameAsset>
  </gameAssets>
</sceneInfo></SceneInfoHandler>)";

class UnitsTest : public testing::Test {
protected:
    ContentFolder content;
    std::optional<World> world;
    using State = PlayerController::State;

    void SetUp() override {
        Log::Quiet(true);  // of effects that this stage does without
        const Photo dot{1, 1, {255, 255, 255}};
        content.Write("Collections/Fighter.png", dot.ToPng());
        std::string clips;
        for (const char* clip : {"Idle", "Walk", "Ghost", "Battle Idle", "Battle Walk", "Attack", "Summon", "Dismiss",
                                 "Defeated", "Revive", "Raise Weapon", "Keep Weapon"})
            clips += fmt::format(
                R"({}{{"name": "{}", "rate": 10, "loop": {}, "frames": [0, 0, 0, 0, 0, 0, 0, 0]}})",
                clips.empty() ? "" : ", ", clip,
                std::string_view("Idle Walk Ghost Battle Idle Battle Walk").find(clip) != std::string_view::npos);
        content.Write("Collections/Fighter.json",
                      R"({"name": "Fighter", "scale": 1, "pages": ["Fighter.png"], "frames": [
            {"name": "Whole", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}], "clips": [)" +
                          clips + "]}");
        for (const auto& [path, text] : PREFABS) content.Write(path, text);
        content.Write("Levels/Story/Easy/.xml", STAGE);

        Surroundings around;
        around.content = content.path;
        world.emplace(around);
        Object::Create("Battle")->Add<GameController>()->Init();
        for (int frame = 0; frame < 600 && !GameController::GameLoaded(); ++frame) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();
        GameController::GameState(GameController::State::Ready);
        GameController::GameState(GameController::State::Start);
        GameController::gameController->Enabled(false);  // nobody watches
        world->Frame();
    }

    /// So far in front of the summoner, and in good health.
    static EnemyController* WolfAt(float distance) {
        EnemyController* wolf = EnemyController::enabledEnemies.First();
        if (!wolf) return nullptr;
        wolf->object->Position(SummonerController::summoner->object->Position() + vec3(distance, 0, 0));
        wolf->enemyDetail.health = 1000;
        return wolf;
    }
    PlayerController* Summon(int slot = 0) {
        PlayerController::SummonFollower(PlayerClassType::Knight, SummonerController::GetSummonSlots()[slot].get(),
                                         nullptr);
        world->Run(3);
        return PlayerController::enabledFollowers.First();
    }
};
}  // namespace

TEST_F(UnitsTest, AUnitStrikesInTheFrameOfItsClip) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    EnemyController* wolf = WolfAt(30);
    ASSERT_TRUE(wolf);
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    ASSERT_TRUE(knight->Sprite()->IsPlaying("Attack"));
    int frames = 0;
    for (; frames < 120 && wolf->enemyDetail.health == 1000; ++frames) world->Frame();
    EXPECT_EQ(wolf->enemyDetail.health, 990);
    EXPECT_NEAR(static_cast<float>(frames) * FRAME, 0.4f, 2 * FRAME);
}

TEST_F(UnitsTest, WhoFallsComesBackAsAGhostAndThenAlive) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    // A stun that ends in the middle of its fall must not bring it to its feet.
    const StatInfo stun{BuffType::Stun, 1, 0};
    knight->AddStat(stun);
    knight->CurrentHealth(0);
    world->Frames(3);
    knight->RemoveStat(stun);
    world->Run(1.5f);
    EXPECT_TRUE(knight->IsGhost());
    EXPECT_TRUE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::enabledFollowers.Has(knight));

    // A quarter of its health every three seconds; half is enough.
    world->Run(7.5f);
    EXPECT_FALSE(knight->IsDead());
    EXPECT_TRUE(PlayerController::enabledFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_EQ(knight->CurrentState(), State::WalkWithSummoner);
}

TEST_F(UnitsTest, ALevelAndADismissalHaveTheirPrice) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    EXPECT_EQ(SummonerController::Mana(), 90);
    knight->life.levelUpCostMultiplier = 0.8f;
    SummonerController::Mana(3);
    EXPECT_FALSE(knight->CanUpgrade());
    SummonerController::Mana(4);
    EXPECT_TRUE(knight->CanUpgrade());
    PlayerController::ChosenUnit(knight);
    PlayerController::LevelUp_Player();
    world->Run(5);
    EXPECT_EQ(SummonerController::Mana(), 0);
    EXPECT_EQ(knight->Level(), 2);
    EXPECT_EQ(knight->CurrentHealth(), 120);
    EXPECT_FALSE(PlayerController::FollowersAreLevellingUp());

    knight->LevelUpStatic(3);
    PlayerController::DisableSelectedFollower();  // half of 10 + 5 + 10, a half goes to the even neighbour
    EXPECT_EQ(SummonerController::Mana(), 12);
    world->Run(1);
    EXPECT_FALSE(knight->Enabled());
    // The next life knows nothing of this one.
    SummonerController::Mana(100);
    ASSERT_EQ(Summon(), knight);
    EXPECT_EQ(knight->Level(), 1);
    EXPECT_EQ(knight->CurrentHealth(), 100);
}

TEST_F(UnitsTest, NoOrderOfEventsFreezesAUnit) {
    const StatInfo stun{BuffType::Stun, 1, 0};
    const auto& slots = SummonerController::GetSummonSlots();
    for (int seed = 0; seed < 60; ++seed) {
        Chance::Seed(seed);
        std::string story = fmt::format("{}:", seed);
        SummonerController::Mana(1000);
        ASSERT_TRUE(WolfAt(seed % 2 ? 30 : 3000));
        for (int i = 0; i < 12; ++i) {
            const auto units = PlayerController::EnabledPlayers();
            PlayerController* unit =
                units.size() > 1 ? units[Chance::Whole(1, static_cast<int>(units.size()))] : nullptr;
            const int event = Chance::Whole(0, 8);
            story += fmt::format(" {}", event);
            if (event == 0 || !unit) {
                const int slot = Chance::Whole(0, 2);
                if (!slots[slot]->isTaken)
                    PlayerController::SummonFollower(PlayerClassType::Knight, slots[slot].get(), nullptr);
            } else if (event == 1) {
                unit->AddStat(stun);
            } else if (event == 2) {
                unit->RemoveStat(stun);
            } else if (event == 3) {
                PlayerController::SetChosenToMoveUnit(unit);
                PlayerController::ChosenToMoveTo(SummonerController::summoner->object->Position() + vec3(-20, 0, 10));
            } else if (event == 4) {
                unit->IncrementHealth(60);
            } else if (event == 5) {
                unit->DecrementHealth(60);
            } else if (event == 6) {
                unit->DisableFollower();
            } else {
                unit->SetStatusAilment(StatusAilment::Entangle, &unit->passiveSkillAilment);
            }
            world->Frames(Chance::Whole(1, 90));
        }
        // Left in peace, everybody is with the summoner again, or gone.
        WolfAt(3000);
        for (PlayerController* unit : PlayerController::followers.All())
            while (unit->life.stunCount > 0) unit->RemoveStat(stun);
        world->Run(25);
        for (const PlayerController* unit : PlayerController::followers.All()) {
            EXPECT_EQ(unit->Enabled(), PlayerController::enabledFollowers.Has(unit)) << story;
            if (!unit->Enabled()) continue;
            EXPECT_EQ(ToText(unit->CurrentState()), "WalkWithSummoner") << story;
            EXPECT_TRUE(unit->life.inSummonSlot) << story;
        }
        if (HasFailure()) break;
    }
}

TEST(UpgradesTest, AnUpgradeChangesAValueInItsOwnWay) {
    using Setting = LevelUp::UpgradeSetting;
    const auto make = [](Setting::ValueType way, float value) {
        Setting setting;
        setting.valueType = way;
        setting.value = value;
        setting.values = {value, value + 1};
        return setting;
    };
    EXPECT_EQ(UpgradeController::ChangeValue(5, make(Setting::ValueType::Multi, 2.5f)), 12);  // 12.5
    EXPECT_EQ(UpgradeController::ChangeValue(5, make(Setting::ValueType::Multi, 2.7f)), 14);  // 13.5
    EXPECT_EQ(UpgradeController::ChangeValue(5, make(Setting::ValueType::Add, 3)), 8);
    EXPECT_EQ(UpgradeController::ChangeValue(5, make(Setting::ValueType::None, 3)), 5);
    EXPECT_EQ(UpgradeController::ChangeValue(ValueRange{1, 2}, make(Setting::ValueType::Replace, 10), 2),
              (ValueRange{20, 22}));
}
