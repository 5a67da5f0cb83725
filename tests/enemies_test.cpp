#include "Fight.h"

#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "records/StatInfo.h"

namespace {
/// Where everybody is and what he does.
std::string Told(const Enemies& enemies) {
    std::string told;
    for (EnemyController* enemy : enemies)
        told += fmt::format("{} {:.3f} {:.3f} {} {}; ", ToText(enemy->CurrentState()), enemy->object->Position().x,
                            enemy->object->Position().z, enemy->enemyDetail.health, enemy->IsBattling());
    return told;
}
}  // namespace

// ---- how groups come to fight

struct Manner {
    const char* name;
    Mode mode;
    bool waitsForHorn;
};
class Manners : public Fight, public testing::WithParamInterface<Manner> {};

TEST_P(Manners, WaitsUntilItIsTimeAndThenFights) {
    const Manner& manner = GetParam();
    Pool("Wolf", 2);
    EnemySpawn spawn = Group(manner.mode);
    if (manner.mode == Mode::Fade_In) spawn.spawnMode2 = Mode::Wander;
    if (manner.mode == Mode::Disguised_Move) spawn.assignedSpawnPos = {9, 0, 0};  // they wait until she is at hand
    const Enemies pack = Spawn(spawn);
    ASSERT_EQ(pack.size(), 2u);
    if (manner.waitsForHorn) {
        EXPECT_FALSE(IsStruckWithin(10)) << "nobody has called them";
        PathPointController::InitiateTriggerEvent("Horn");
    }
    EXPECT_TRUE(IsStruckWithin(20)) << Told(pack);
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, Manners,
                         testing::Values(Manner{"Ambush", Mode::Ambush, false},
                                         Manner{"Blockage", Mode::Blockage, false},
                                         Manner{"Disguised", Mode::Disguised, true},
                                         Manner{"Wander", Mode::Wander, true},
                                         Manner{"DisguisedMove", Mode::Disguised_Move, false},
                                         Manner{"FadeIn", Mode::Fade_In, true}, Manner{"Chaser", Mode::Chaser, false}),
                         [](const auto& manner) { return manner.param.name; });

TEST_F(Fight, NobodyStandsStillForGoodWhateverHappensToHim) {
    Pool("Wolf", 3);
    const Enemies pack = Spawn(Group(Mode::Blockage, 3));
    const StatInfo stun{.affectedStat = BuffType::Stun}, frost{.affectedStat = BuffType::Frost};
    const AilmentDetail ailment{.ailmentType = StatusAilment::Entangle, .affectTime = 1.5f};
    const std::vector<std::function<void(EnemyController*)>> blows{
        [&](EnemyController* it) { it->AddStat(stun); },
        [&](EnemyController* it) { it->RemoveStat(stun); },
        [&](EnemyController* it) { it->AddStat(frost); },
        [&](EnemyController* it) { it->RemoveStat(frost); },
        [&](EnemyController* it) { it->SetStatusAilment(ailment.ailmentType, &ailment); },
        [](EnemyController* it) { it->ResetTarget(); },
        [](EnemyController* it) { it->FindTarget(); },
        [](EnemyController* it) { it->DelayChangeState(EnemyState::MoveToTarget, 0.5f); },
        [](EnemyController* it) { it->RetreatRevealFindTarget(); },
        [](EnemyController* it) { it->DecrementHealth(1, nullptr, true, "", false, false); },
    };
    for (int seed = 1; seed <= 10; ++seed) {
        Chance::Seed(seed);
        for (int i = 0; i < 40; ++i) {
            EnemyController* victim = pack[static_cast<std::size_t>(Chance::Whole(0, 3))];
            blows[static_cast<std::size_t>(Chance::Whole(0, static_cast<int>(blows.size())))](victim);
            victim->IncrementHealth(10);
            world->Run(Chance::Between(0, 0.4f));
        }
        for (EnemyController* enemy : pack)
            while (enemy->life.stunCount > 0) enemy->RemoveStat(stun), enemy->RemoveStat(frost);
        for (EnemyController* enemy : pack) {
            int blowsOfThisOne = 0;
            const Subscription listens =
                enemy->AttackOpponentEventHandler.Listen([&](Object*, Object*) { ++blowsOfThisOne; });
            world->Run(20);
            EXPECT_GT(blowsOfThisOne, 0) << "seed " << seed << ": " << enemy->object->name << " " << Told(pack);
        }
    }
}

// ---- one life after another

TEST_F(Fight, ANewLifeRemembersNothingOfTheOldOne) {
    Pool("Wolf", 2);
    const auto live = [this] {
        Chance::Seed(3);
        const Enemies pack = Spawn(Group(Mode::Ambush));
        std::string story;
        for (int i = 0; i < 60; ++i) {
            story += Told(pack) + "\n";
            world->Run(0.25f);
        }
        return story;
    };
    const std::string first = live();
    for (EnemyController* wolf : EnemyController::enabledEnemies.All()) {
        wolf->isBoss = false;
        wolf->attackAnimName = "Bite";
        wolf->enemyDetail.modAccuracy = -9;
        wolf->AddStat({.affectedStat = BuffType::MovementSpeedPercent, .increStatValue = 2});
        wolf->AddStat({.affectedStat = BuffType::Frost});
        const AilmentDetail poison{.ailmentType = StatusAilment::Poison, .affectTime = 99, .healthDrop = 1};
        wolf->SetStatusAilment(StatusAilment::Poison, &poison);
        wolf->DelayChangeState(EnemyState::Retreat, 1.2f);
        wolf->life.attackRangeMultiplier = 4;
        wolf->DecrementHealth(999, nullptr, false, "", false, false);
    }
    world->Run(3);
    ASSERT_TRUE(EnemyController::enabledEnemies.Empty());
    for (const auto& place : places) EXPECT_FALSE(place->occupier) << "somebody who is dead stands there";
    EXPECT_EQ(live(), first);
}

TEST_F(Fight, DeathPaysOnce) {
    Pool("Wolf", 1);
    EnemyController* wolf = Spawn(Group(Mode::Blockage, 1)).front();
    world->Run(1);
    const int mana = SummonerController::TotalMana();
    for (int i = 0; i < 3; ++i) {
        wolf->DecrementHealth(999, nullptr, false, "", false, false);
        wolf->IncrementHealth(60);
        world->Run(0.1f);
    }
    world->Run(2);
    EXPECT_EQ(SummonerController::TotalMana() - mana, 5);
    EXPECT_FALSE(wolf->Enabled());
    EXPECT_EQ(GameController::deadEnemySpawnRegistry(), std::vector<std::string>{"Pack"});
}

// ---- groups

TEST_F(Fight, AGroupFiresItsTriggersOnceAndWhoeverLeadsItGoesOnCounting) {
    using Type = TriggerSet::Type;
    Pool("Wolf", 4);
    EnemySpawn spawn = Group(Mode::Blockage, 4);
    spawn.triggerSetsAND = {
        {.triggerSets = {{Type::After_X_Die, 2, true}}, .isActive = true},
        {.triggerSets = {{Type::OnHit, 0, true}, {Type::OnHit, 0, true}, {Type::OnHit, 0, true}}, .isActive = true}};
    const Enemies pack = Spawn(spawn);
    world->Run(1);
    std::string fired;
    for (EnemyController* wolf : pack) {  // the captain first
        wolf->DecrementHealth(999, nullptr, false, "", false, false);
        world->Run(2);
        fired += fmt::format("{} ", fmt::join(PathPointController::FiredTriggers(), "+"));
    }
    EXPECT_EQ(fired, " Pack T-0+Pack T-1 Pack T-0+Pack T-1 Pack T-0+Pack T-1 ");
}

TEST_F(Fight, WanderersHaveSeventeenPlacesAndNeverShareOne) {
    auto* points = Object::Create("Captain")->Add<EnemySpawnController>();
    points->CurEnemySpawn(std::make_shared<EnemySpawn>(Group(Mode::Wander)));
    EXPECT_EQ(points->WanderPoints().size(), 17u);
    std::vector<Object*> wanderers;
    for (int i = 0; i < 20; ++i) wanderers.push_back(Object::Create("Wanderer"));
    for (int round = 0; round < 3; ++round)
        for (Object* wanderer : wanderers) wanderer->Position(points->GetRandomWanderPoint(wanderer));
    int held = 0;
    for (const auto& point : points->WanderPoints()) held += point->occupier ? 1 : 0;
    EXPECT_EQ(held, 17);
}
