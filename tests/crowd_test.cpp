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
constexpr int STRONG = 1000000;  // so that no character dies and makes room

class CrowdTest : public testing::TestWithParam<int> {
protected:
    WholeGame game{CONTENT};

    static void Pool(const std::string& name, int amount) {
        for (int i = 0; i < amount; ++i) Templates::Load("Prefabs/" + name)->Copy(GameController::StageGo());
    }
    /// Spawns a group of enemies at a random place to the right of the summoner.
    void Send(EnemyClassType kind, int amount) {
        Pool("Enemy/" + ToText(kind), amount);
        game.Run(0.1f);
        auto group = std::make_shared<EnemySpawn>();
        group->name = group->id = "Crowd of " + ToText(kind);
        group->spawnMode = EnemySpawnMode::Ambush;
        group->arrangement = EnemySpawn::Arrangement::Auto;
        group->multipleSpawns = {{kind, amount}};
        group->activateOnSpawn = true;
        group->assignedSpawnPos = SummonerController::summoner->object->Position() +
                                  vec3(Chance::Between(50, 75), 0, Chance::Between(-25, 25));
        PathPointController::SpawnEnemy(group, group->assignedSpawnPos, true);
    }
    static void Strengthen() {
        for (PlayerController* unit : PlayerController::EnabledPlayers()) {
            unit->characterDetail.baseHealth = STRONG;
            unit->CurrentHealth(STRONG);
        }
        for (EnemyController* enemy : EnemyController::enabledEnemies.All())
            enemy->enemyDetail.health = enemy->enemyDetail.baseHealth = STRONG;
    }
};
}  // namespace

TEST_P(CrowdTest, EveryEnemySoonFindsAnOpponent) {
    constexpr float FIGHT = 30, LONGEST = 8, SHUFFLE = 3;  // SHUFFLE is a distance, the others are seconds
    game.Fight("Level 3");
    SummonerController::AddNewSummonSlot(3);
    Pool("Player/Knight", 3);
    game.Run(0.1f);
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken) {
            PlayerController::SummonFollower(PlayerClassType::Knight, slot.get(), nullptr);
            game.Run(2);
        }
    Chance::Seed(static_cast<unsigned>(GetParam()));
    Send(EnemyClassType::Troll, 6);
    Send(EnemyClassType::Bandit, 6);
    Strengthen();

    struct Idling {
        vec3 at{0};
        float since = 0;
    };
    std::map<const EnemyController*, Idling> idlers;
    for (const float end = Time::Now() + FIGHT; Time::Now() < end;) {
        game.Frame();
        for (const EnemyController* enemy : EnemyController::activeEnemies.All()) {
            Idling& idling = idlers[enemy];
            const vec3 here = enemy->object->Position();
            if (idling.since == 0 || enemy->IsBattling() || glm::distance(here, idling.at) > SHUFFLE)
                idling = {here, Time::Now()};
            ASSERT_LT(Time::Now() - idling.since, LONGEST)
                << enemy->object->name << " stands still in state " << ToText(enemy->CurrentState());
        }
    }
    EXPECT_GE(idlers.size(), 12u);
}

INSTANTIATE_TEST_SUITE_P(Seeds, CrowdTest, testing::Values(1, 2, 3));
