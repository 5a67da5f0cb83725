#include <gtest/gtest.h>

#include <map>

#include "WholeGame.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/PlayerClassType.h"

// Many figures fight in one spot of the real game.

namespace {
constexpr int CROWD_HEALTH = 1000000;  // so that no character dies and makes room

class CrowdTest : public testing::TestWithParam<int> {
protected:
    WholeGame game{CONTENT};

    static void FillPool(const std::string& prefab, int count) {
        for (int i = 0; i < count; ++i) Templates::Load("Prefabs/" + prefab)->Copy(GameController::StageGo());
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
        PathPointController::SpawnEnemy(group, group->assignedSpawnPos, true);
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
            if (idlePeriod.startTime == 0 || enemy->IsBattling() ||
                glm::distance(position, idlePeriod.position) > MIN_WALK_DISTANCE)
                idlePeriod = {position, Time::Now()};
            ASSERT_LT(Time::Now() - idlePeriod.startTime, MAX_IDLE_SECONDS)
                << enemy->object->name << " stands still in state " << ToText(enemy->CurrentState());
        }
    }
    EXPECT_GE(idlePeriods.size(), 12u);
}

INSTANTIATE_TEST_SUITE_P(Seeds, CrowdTest, testing::Values(1, 2, 3));
