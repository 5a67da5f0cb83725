#include <gtest/gtest.h>

#include <map>

#include "WholeGame.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/PlayerClassType.h"

// Many characters fight in one place of the real game.

namespace {
constexpr int CROWD_HEALTH = 1000000;  // so much that no character dies and makes room for others

/// The parameter is the seed of the random numbers.
class CrowdTest : public testing::TestWithParam<int> {
protected:
    WholeGame game{CONTENT};

    /// Creates characters, which hide in their first frame and then wait until they are summoned or spawned.
    static void FillPool(const std::string& templatePath, int count) {
        for (int i = 0; i < count; ++i) Templates::Load("Prefabs/" + templatePath)->Copy(GameController::StageGo());
    }
    /// Spawns a group of enemies at a random place to the right of the summoner.
    void SpawnGroup(EnemyClassType classType, int count) {
        FillPool("Enemy/" + ToText(classType), count);
        game.Run(0.1f);
        auto group = std::make_shared<EnemySpawn>();
        group->name = group->id = "Crowd of " + ToText(classType);
        group->spawnMode = EnemySpawnMode::Ambush;
        group->arrangement = EnemySpawn::Arrangement::Auto;
        group->multipleSpawns = {{classType, count}};
        group->activateOnSpawn = true;
        group->assignedSpawnPos = SummonerController::summoner->object->Position() +
                                  vec3(Chance::Between(50, 75), 0, Chance::Between(-25, 25));
        PathPointController::SpawnEnemy(group, group->assignedSpawnPos, /*arrangeInCircle=*/true);
    }
    static void GiveAllHugeHealth() {
        for (PlayerController* unit : PlayerController::EnabledPlayers()) {
            unit->characterDetail.baseHealth = CROWD_HEALTH;
            unit->CurrentHealth(CROWD_HEALTH);
        }
        for (EnemyController* enemy : EnemyController::enabledEnemies.All())
            enemy->enemyDetail.health = enemy->enemyDetail.baseHealth = CROWD_HEALTH;
    }
};
}  // namespace

TEST_P(CrowdTest, EveryEnemySoonFindsAnOpponent) {
    constexpr float FIGHT_SECONDS = 30, MAX_IDLE_SECONDS = 8, MIN_WALK_DISTANCE = 3;
    game.StartFight("Level 3");
    SummonerController::AddNewSummonSlot(3);
    FillPool("Player/Knight", 3);
    game.Run(0.1f);
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken) {
            PlayerController::SummonFollower(PlayerClassType::Knight, slot.get(), nullptr);
            game.Run(2);
        }
    Chance::Seed(static_cast<unsigned>(GetParam()));
    SpawnGroup(EnemyClassType::Troll, 6);
    SpawnGroup(EnemyClassType::Bandit, 6);
    GiveAllHugeHealth();

    /// Where an enemy stands, and since when it has neither fought nor walked on.
    struct IdlePeriod {
        vec3 position{0};
        float startTime = 0;
    };
    std::map<const EnemyController*, IdlePeriod> idlePeriods;
    for (const float end = Time::Now() + FIGHT_SECONDS; Time::Now() < end;) {
        game.Frame();
        for (const EnemyController* enemy : EnemyController::activeEnemies.All()) {
            IdlePeriod& idlePeriod = idlePeriods[enemy];
            const vec3 position = enemy->object->Position();
            const bool isNew = idlePeriod.startTime == 0;
            const bool hasWalked = glm::distance(position, idlePeriod.position) > MIN_WALK_DISTANCE;
            if (isNew || enemy->IsBattling() || hasWalked) idlePeriod = {position, Time::Now()};
            ASSERT_LT(Time::Now() - idlePeriod.startTime, MAX_IDLE_SECONDS)
                << enemy->object->name << " stands idle for too long in the state " << ToText(enemy->CurrentState());
        }
    }
    EXPECT_GE(idlePeriods.size(), 12u) << "not all enemies of both groups have come to fight";
}

INSTANTIATE_TEST_SUITE_P(Seeds, CrowdTest, testing::Values(1, 2, 3));
