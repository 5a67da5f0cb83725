#pragma once

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "records/EnemyClassType.h"
#include "records/PlayerClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// The templates of the characters, each after the name of its file. A knight's attack never misses a wolf, and
// takes 10 health 0.4 seconds after its beginning. The attacks of the wolves never hit.
inline const char* const SMALL_BATTLE_PREFABS[][2] = {
    {"Player/Summoner", R"(
<Object tag="Player" layer="Player">
  <BoxCollider size="10 6 12"/>
  <SummonerController speed="10" visionRadius="60" moveRangeRadius="45" moveRangeExtra="5" _battlePointRange="50"
                      attackRadius="10" aggroRadius="25" summonWheel="Wheel">
    <characterDetail accuracy="1" coolDownSpeed="2" coolDownSpeed_range="2" healthRegenPercentage="-0.0001"/>
    <skills>
      <Skill type="Heal" manaCost="5" effect="10.9" effectRadius="20" spellCastRadius="60" stayActiveTime="2.5"
             timeToCoolDown="40"/>
      <Skill type="AoE" manaCost="20" effect="25" effectRadius="20" timeToCoolDown="30"/>
      <Skill type="Trap" manaCost="15" effect="40" effectRadius="20" stayActiveTime="0.5" timeToCoolDown="80"/>
    </skills>
  </SummonerController>
  <UpgradeController><levelUps><LevelUp toLevel="2" manaRequired="10"/></levelUps></UpgradeController>
  <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object>
  <Object name="Wheel"><Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object></Object>
</Object>)"},
    {"Player/Knight", R"(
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
  <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object>
</Object>)"},
    {"Enemy/Dire_Wolf", R"(
<Object tag="Enemy" layer="Enemy">
  <BoxCollider center="0 2 4" size="19 4 10"/>
  <EnemyController classType="Dire_Wolf" speed="10" attackRadius="10" visionRadius="60">
    <enemyDetail health="100" accuracy="-1" defense="-0.0001" evadeRate="-1" coolDownSpeed="1" coolDownSpeed_range="1"/>
  </EnemyController>
  <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object>
</Object>)"},
};

/// A real battle that has already started: a summoner on an endless path, two knights in the pool, and two wolves that
/// block the path far away. A test that needs more changes the members above `world` before it calls `SetUp`.
class SmallBattle : public testing::Test {
protected:
    ContentFolder content;
    SceneInfoHandler stage;
    std::vector<std::string> loopingClips{"Idle", "Walk", "Ghost", "Battle Idle", "Battle Walk"};
    std::vector<std::string> otherClips{"Attack", "Summon",       "Dismiss",    "Defeated",
                                        "Revive", "Raise Weapon", "Keep Weapon"};
    std::optional<World> world;

    SmallBattle() {
        SceneInfoData::SceneInfo& info = stage.sceneInfo;
        info.summonerInitialHealth = info.summonerInitialMana = 100;
        info.summonerMaxLevelUpgrade = 4;
        info.maxExpPoints = 10;
        info.allowedUnits = {{PlayerClassType::Knight, true, 5}};
        info.pathPoints.resize(2);
        info.pathPoints[0].name = "Start";
        info.pathPoints[1].name = "Goal";
        info.pathPoints[1].position = {900000, 0, 0};
        info.pathPoints[1].pathPointType = PathPoint::PathPointType::End;
        EnemySpawn& wolves = info.enemySpawns.emplace_back();
        wolves.name = wolves.id = "Wolves";
        wolves.spawnMode = EnemySpawnMode::Blockage;
        wolves.arrangement = EnemySpawn::Arrangement::Auto;
        wolves.multipleSpawns = {{EnemyClassType::Dire_Wolf, 2}};
        wolves.assignedSpawnPos = {3000, 0, 0};
        AddGameAsset("Player/", "Summoner");
        AddGameAsset("Player/", "Knight", 2);
        AddGameAsset("Enemy/", "Dire_Wolf", 2);
        for (const auto& [file, xml] : SMALL_BATTLE_PREFABS)
            content.Write(std::string("Prefabs/") + file + ".xml", xml);
    }

    /// Lets the stage load `count` copies of a template. Each copy is a character that waits in a pool.
    void AddGameAsset(const char* folder, const char* name, int count = 1) {
        stage.sceneInfo.gameAssets.insert(stage.sceneInfo.gameAssets.end(), count, {folder, name});
    }
    void SetUp() override {
        Log::Quiet(true);  // this stage lacks much, and the log would be full of warnings
        WriteFigureCollection();
        // Without a MainController the name of the stage is empty.
        content.Write("Levels/Story/Easy/.xml", XmlManager::SerializeObject(stage));
        world.emplace(HostEnvironment{.contentFolder = content.path});
        Object::Create("Camera")->Add<Camera>();
        Object::Create("Battle")->Add<GameController>()->Init();
        constexpr int MAX_LOADING_FRAMES = 600;
        for (int i = 0; i < MAX_LOADING_FRAMES && !GameController::GameLoaded(); ++i) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();  // without an interface the fight starts at once
        ASSERT_TRUE(GameController::GameStarted());
        world->Frame();
    }

    static void SummonKnight(int slotIndex) {
        PlayerController::SummonFollower(PlayerClassType::Knight, SummonerController::GetSummonSlots()[slotIndex].get(),
                                         /*battlePoint=*/nullptr);
    }
    /// Stops all characters for the rest of the test.
    static void StopAllCharacters() { GameController::GameState(GameController::State::Prepare); }

private:
    /// Writes the clips that all characters share. Each clip lasts a second and shows a single white pixel.
    void WriteFigureCollection() const {
        std::string clipsJson;
        for (const auto* clipNames : {&loopingClips, &otherClips})
            for (const std::string& clipName : *clipNames)
                clipsJson += fmt::format(
                    R"({}{{"name": "{}", "rate": 10, "loop": {}, "frames": [0, 0, 0, 0, 0, 0, 0, 0, 0, 0]}})",
                    clipsJson.empty() ? "" : ", ", clipName, clipNames == &loopingClips);
        content.Write("Collections/Figure.png", Screenshot{1, 1, {255, 255, 255}}.ToPng());
        content.Write("Collections/Figure.json",
                      R"({"name": "Figure", "scale": 1, "pages": ["Figure.png"], "frames": [
            {"name": "Whole", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}], "clips": [)" +
                          clipsJson + "]}");
    }
};
