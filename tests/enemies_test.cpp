#include "Fight.h"

#include <set>

#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "records/StatInfo.h"

namespace {
/// Returns the state, position and health of each enemy, and whether it fights.
std::string Told(const Enemies& enemies) {
    std::string told;
    for (EnemyController* enemy : enemies)
        told += fmt::format("{} {:.3f} {:.3f} {} {}; ", ToText(enemy->CurrentState()), enemy->object->Position().x,
                            enemy->object->Position().z, enemy->enemyDetail.health, enemy->IsBattling());
    return told;
}
/// Returns the same, and also the clip, the frame, the size of the hit effect and the evade rate.
std::string ToldInFull(const Enemies& enemies) {
    std::string told = Told(enemies);
    for (EnemyController* enemy : enemies)
        told += fmt::format("{} {} {} {}; ", enemy->Sprite()->CurrentClip()->name, enemy->Sprite()->CurrentFrame(),
                            enemy->object->Child("Effect Sprite")->Get<AnimatedSprite>()->Scale().x,
                            enemy->enemyDetail.EvadeRate());
    return told;
}
void Hurt(EnemyController* enemy, int amount) { enemy->DecrementHealth(amount, nullptr, false, ""); }
}  // namespace

// ---- how groups start to fight

struct Manner {
    const char* name;
    Mode mode;
    bool waitsForHorn;
    float distance = 40;
};
constexpr Manner MANNERS[] = {
    {"Ambush", Mode::Ambush, false},
    {"Blockage", Mode::Blockage, false},
    {"Disguised", Mode::Disguised, true},
    {"Wander", Mode::Wander, true},
    {"DisguisedMove", Mode::Disguised_Move, false, 9},  // they wait until the summoner is near
    {"FadeIn", Mode::Fade_In, true},
    {"Chaser", Mode::Chaser, false},
    {"Buffer", Mode::Buffer, false},  // walks its path once, then acts like Blockage
    {"Tower", Mode::Tower, false, 5},
};

class Manners : public Fight, public testing::WithParamInterface<Manner> {
protected:
    void SetUp() override {
        EnemySpawn& afterTheRound = stage.sceneInfo.enemySpawns.emplace_back(Group(Mode::Blockage));
        afterTheRound.name = afterTheRound.id = "Horn";
        afterTheRound.assignedTriggerName.clear();
        Fight::SetUp();
    }
    static Enemies Spawn(const Manner& manner, int amount) {
        EnemySpawn spawn = Group(manner.mode, amount);
        if (manner.mode == Mode::Fade_In) spawn.spawnMode2 = Mode::Wander;
        if (manner.mode == Mode::Buffer) spawn.targetLocations.emplace_back().pos = {50, 0, 10};
        if (manner.mode == Mode::Tower) spawn.switchMode = {.newMode = Mode::Blockage, .trigger = "Come down"};
        spawn.assignedSpawnPos.x = manner.distance;
        return Fight::Spawn(spawn);
    }
};

TEST_P(Manners, WaitsForItsTriggerAndThenFights) {
    const Manner& manner = GetParam();
    Pool("Wolf", 2);
    const Enemies pack = Spawn(manner, 2);
    ASSERT_EQ(pack.size(), 2u);
    const vec3 post = pack.front()->object->Position();
    if (manner.waitsForHorn) {
        EXPECT_FALSE(IsStruckWithin(10)) << "the trigger has not fired yet";
        PathPointController::InitiateTriggerEvent("Horn");
    }
    EXPECT_TRUE(IsStruckWithin(20)) << Told(pack);
    world->Run(8);
    EXPECT_EQ(Harm() % 6, 0);
    if (manner.mode == Mode::Tower) {
        PathPointController::InitiateTriggerEvent("Horn");
        world->Run(2);
        EXPECT_EQ(pack.front()->object->Position(), post);
        PathPointController::InitiateTriggerEvent("Come down");
        world->Run(8);
        EXPECT_NE(pack.front()->object->Position(), post);
        return;
    }
    // Each enemy has a place of its own on its side of the summoner.
    const BattlePoint *first = pack.front()->TargetSurroundPos(), *second = pack.back()->TargetSurroundPos();
    ASSERT_TRUE(first && second) << Told(pack);
    EXPECT_NE(first, second);
    for (const BattlePoint* place : {first, second}) EXPECT_EQ(place->globalPos.x, 7) << Told(pack);
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, Manners, testing::ValuesIn(MANNERS),
                         [](const auto& manner) { return manner.param.name; });

TEST_F(Fight, APatrolWalksBackAndForthUntilTheSummonerComes) {
    Pool("Wolf", 1);
    EnemySpawn spawn = Group(Mode::Blockage, 1);
    spawn.specialRole = EnemySpecialRole::Patroller;
    spawn.isPingPong = true;
    spawn.moveInterval = 1;
    spawn.assignedSpawnPos = {90, 0, 0};
    spawn.targetLocations.emplace_back().pos = {90, 0, 30};
    const Enemies patrol = Spawn(spawn);
    ASSERT_EQ(patrol.size(), 1u);
    int turns = 0;
    for (bool isAway = false; Time::Now() < 30; world->Run(0.1f))
        if (const float z = patrol.front()->object->Position().z; isAway ? z < 1 : z > 29) {
            isAway = !isAway;
            ++turns;
        }
    EXPECT_GE(turns, 4) << Told(patrol);
    EXPECT_EQ(Harm(), 0);
    SummonerController::summoner->object->Position({60, 0, 0});
    EXPECT_TRUE(IsStruckWithin(20)) << Told(patrol);
}

class AnyManner : public Manners {};

TEST_P(AnyManner, NoSequenceOfEventsKeepsAnEnemyFromFighting) {
    Pool("Wolf", 3);
    const StatInfo stun{.affectedStat = BuffType::Stun}, frost{.affectedStat = BuffType::Frost};
    const AilmentDetail ailment{.ailmentType = StatusAilment::Entangle, .affectTime = 1.5f};
    const std::pair<const char*, std::function<void(EnemyController*)>> events[] = {
        {"stunned", [&](EnemyController* it) { it->AddStat(stun); }},
        {"roused", [&](EnemyController* it) { it->RemoveStat(stun); }},
        {"frozen", [&](EnemyController* it) { it->AddStat(frost); }},
        {"thawed", [&](EnemyController* it) { it->RemoveStat(frost); }},
        {"promoted", [](EnemyController* it) { it->IsBoss(true); }},  // bosses cannot be stunned
        {"held", [&](EnemyController* it) { it->SetStatusAilment(ailment.ailmentType, &ailment); }},
        {"at a loss", [](EnemyController* it) { it->ResetTarget(); }},
        {"looking", [](EnemyController* it) { it->FindTarget(); }},
        {"late", [](EnemyController* it) { it->DelayChangeState(EnemyState::MoveToTarget, 0.5f); }},
        {"getting up", [](EnemyController* it) { it->RetreatRevealFindTarget(); }},
        {"found",
         [](EnemyController* it) {
             if (it->IsHidden()) it->RevealDisguisedEnemy(true);
         }},
        {"called", [](EnemyController*) { PathPointController::InitiateTriggerEvent("Horn"); }},
        {"struck", [](EnemyController* it) { Hurt(it, 15); }},
        {"killed", [](EnemyController* it) { Hurt(it, 999); }},
    };
    for (int seed = 1; seed <= 30; ++seed) {
        Chance::Seed(seed);
        std::string story = std::to_string(seed);
        const Enemies pack = Spawn(GetParam(), 3);
        ASSERT_EQ(pack.size(), 3u) << "an enemy has not returned to the pool";
        for (int i = 0; i < 15; ++i) {
            const int victim = Chance::IntBelow(0, 3);
            const auto& [name, happens] = events[Chance::IntBelow(0, static_cast<int>(std::size(events)))];
            if (pack[victim]->Enabled()) happens(pack[victim]);
            story += fmt::format(", {} {}", victim, name);
            world->Run(Chance::Between(0, 0.4f));
        }
        PathPointController::InitiateTriggerEvent("Horn");
        std::set<const Object*> fighters;
        std::vector<Subscription> listening;
        for (EnemyController* enemy : pack) {
            while (enemy->life.stunCount > 0) enemy->RemoveStat(stun), enemy->RemoveStat(frost);
            listening.push_back(
                enemy->AttackOpponentEventHandler.Listen([&](Object* one, Object*) { fighters.insert(one); }));
        }
        const auto allFight = [&] {
            return std::ranges::all_of(pack, [&](const EnemyController* enemy) {
                return !enemy->Enabled() || fighters.contains(enemy->object);
            });
        };
        for (int second = 0; second < 25 && !allFight(); ++second) world->Run(1);
        ASSERT_TRUE(allFight()) << story << ": " << Told(pack);

        for (EnemyController* enemy : pack) Hurt(enemy, 999);
        world->Run(2.5f);
    }
    for (const auto& place : places) EXPECT_FALSE(place->occupier) << "a dead enemy still occupies a place";
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, AnyManner, testing::ValuesIn(MANNERS),
                         [](const auto& manner) { return manner.param.name; });

TEST_F(Fight, ABossRecoversFromAStunThatItGotBeforeItWasABoss) {
    Pool("Wolf", 1);
    const StatInfo stun{.affectedStat = BuffType::Stun};
    EnemyController* wolf = Spawn(Group(Mode::Ambush)).front();
    wolf->AddStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::Stun);
    wolf->IsBoss(true);
    wolf->RemoveStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::MoveToTarget);
    wolf->AddStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::MoveToTarget);
}

// ---- reuse of pooled enemies

TEST_F(Fight, RemovingAnOldBuffDoesNotChangeTheNextLife) {
    Pool("Wolf", 1);
    const StatInfo slow{.affectedStat = BuffType::MovementSpeedPercent, .increStatValue = -0.5f};
    EnemyController* wolf = Spawn(Group(Mode::Ambush, 1)).front();
    world->Run(1);
    wolf->AddStat(slow);
    Hurt(wolf, 999);
    world->Run(2);
    ASSERT_EQ(Spawn(Group(Mode::Ambush, 1)).front(), wolf);
    wolf->RemoveStat(slow);
    EXPECT_EQ(wolf->life.buffSpeedMultiplier, 1);
}

TEST_F(Fight, TheDefeatedClipPlaysOnceEvenAfterTheBattle) {
    Pool("Wolf", 1);
    EnemyController* wolf = Spawn(Group(Mode::Ambush, 1)).front();
    wolf->defeatedAnim = "Attack";
    world->Run(1);
    Hurt(wolf, 999);
    world->Run(2);
    ASSERT_EQ(Spawn(Group(Mode::Ambush, 1)).front(), wolf);
    EXPECT_EQ(wolf->Sprite()->CurrentClip()->name, "Spawn") << "the next life starts with its spawn clip";

    world->Run(1);
    Hurt(wolf, 999);
    GameController::GameState(GameController::State::End);
    world->Run(0.3f);
    EXPECT_EQ(wolf->Sprite()->CurrentClip()->name, "Attack")
        << "the defeated clip must play even after the battle has ended";
}

TEST_F(Fight, VisibleEnemiesPlayTheWholeSpawnClipAndOthersOnlyItsEnd) {
    Pool("Wolf", 4);
    const auto comes = [this](Mode mode) {
        const AnimatedSprite* figure = Spawn(Group(mode)).back()->Sprite();  // the last of the group, not its captain
        const auto* shadow = figure->object->Child("Shadow")->Get<AnimatedSprite>();
        bool wasSeen = false;
        for (int i = 0; i < 200 && !figure->IsPlaying("Spawn"); ++i) {
            wasSeen |= figure->IsOn() && (figure->PixelSize() != vec2(0) || shadow->Alpha() > 0);
            world->Run(0.02f);
        }
        return std::pair(wasSeen, figure->CurrentFrame());
    };
    EXPECT_EQ(comes(Mode::Blockage), std::pair(true, 0));
    EXPECT_EQ(comes(Mode::Ambush), std::pair(false, 2));
}

TEST_F(Fight, ANewLifeKeepsNothingOfTheOldOne) {
    Pool("Wolf", 2);
    const auto live = [this] {
        Chance::Seed(3);
        const Enemies pack = Spawn(Group(Mode::Ambush));
        std::string story;
        for (int i = 0; i < 60; ++i) {
            story += ToldInFull(pack) + "\n";
            world->Run(0.25f);
        }
        return story;
    };
    const std::string first = live();
    const AilmentDetail poison{.ailmentType = StatusAilment::Poison, .affectTime = 99, .healthDrop = 1};
    for (EnemyController* wolf : EnemyController::enabledEnemies.All()) {
        wolf->isBoss = false;
        wolf->attackAnimName = "Bite";
        wolf->enemyDetail.modAccuracy = -9;
        wolf->AddStat({.affectedStat = BuffType::MovementSpeedPercent, .increStatValue = 2});
        wolf->AddStat({.affectedStat = BuffType::Frost});
        wolf->AddStat({.affectedStat = BuffType::EvadeRate, .increStatValue = 0.5f});
        for (const auto ailment : {StatusAilment::Poison, StatusAilment::Normal, StatusAilment::Poison})
            wolf->SetStatusAilment(ailment, &poison);
        wolf->DecrementHealth(1, SummonerController::summoner, false, "Hurt");  // hit from the left
        wolf->DelayChangeState(EnemyState::Retreat, 1.2f);
        wolf->life.attackRangeMultiplier = 4;
        wolf->DecrementHealth(999, nullptr, false, "");
    }
    world->Run(3);
    ASSERT_TRUE(EnemyController::enabledEnemies.Empty());
    for (const auto& place : places) EXPECT_FALSE(place->occupier) << "a dead enemy still occupies a place";
    // Changes to a dead enemy must have no effect, even if it was only disabled.
    for (EnemyController* wolf : EnemyController::enemies.All()) {
        wolf->enemyDetail.health = 1;
        wolf->SetStatusAilment(StatusAilment::Poison, &poison);
        Hurt(wolf, 999);
    }
    EXPECT_EQ(live(), first);
    for (EnemyController* wolf : EnemyController::enemies.All()) wolf->Enabled(false);
    EXPECT_EQ(live(), first) << "the enemies were disabled, not killed";
}

TEST_F(Fight, ADefeatedEnemyGivesItsManaOnlyOnce) {
    Pool("Wolf", 1);
    EnemyController* wolf = Spawn(Group(Mode::Blockage, 1)).front();
    world->Run(1);
    const int mana = SummonerController::TotalMana();
    for (int i = 0; i < 3; ++i) {
        wolf->DecrementHealth(999, nullptr, false, "");
        wolf->IncrementHealth(60);
        world->Run(0.1f);
    }
    world->Run(2);
    EXPECT_EQ(SummonerController::TotalMana() - mana, 5);
    EXPECT_FALSE(wolf->Enabled());
    EXPECT_EQ(GameController::deadEnemySpawnRegistry(), std::vector<std::string>{"Pack"});
}

// ---- groups

TEST_F(Fight, TheEffectOfTheLastHitIsHiddenInTime) {
    Pool("Wolf", 1);
    EnemyController* wolf = Spawn(Group(Mode::Blockage, 1)).front();
    const Object* effect = wolf->object->Child("Effect Sprite");
    for (const int harm : {1, 1000}) {
        wolf->DecrementHealth(harm, nullptr, false, "Hurt");
        world->Run(0.1f);
        EXPECT_TRUE(effect->Active());
        world->Run(0.2f);
        EXPECT_FALSE(effect->Active());
    }
    EXPECT_TRUE(wolf->Enabled()) << "the wolf is still fading out";
}

/// Enemies with a clip for sleeping and a health bar.
class Sleepers : public Fight {
protected:
    void SetUp() override {
        std::string figure = FIGURE, wolf = WOLF;
        figure.replace(figure.find("Hurt"), 4, "Sleep");
        figure.replace(figure.find("Walk"), 4, "Inactive Idle");
        wolf.replace(wolf.find("Figure"), 6, "Sleeper");
        wolf.insert(wolf.rfind("</Object>"), R"(<Object name="Health Bar - Enemy">
            <SliderController background="Back" foreground="Value"/>
            <Object name="Back"><AnimatedSprite collection="Figure"/></Object>
            <Object name="Value"><AnimatedSprite collection="Figure"/></Object></Object>)");
        content.Write("Collections/Sleeper.json", figure);
        content.Write("Prefabs/Sleeper.xml", wolf);
        Fight::SetUp();
        Pool("Sleeper", 2);
    }
};

TEST_F(Sleepers, PlayTheirSleepClip) {
    EnemySpawn spawn = Group(Mode::Wander);
    spawn.canWanderAround = true;
    spawn.allowedWanderTypes = {WanderType::Sleep};
    const Enemies pack = Spawn(spawn);
    world->Run(1);
    for (const EnemyController* sleeper : pack) EXPECT_EQ(sleeper->Sprite()->CurrentClip()->name, "Sleep");
}

TEST_F(Sleepers, ShowTheirHealthBarIfTheyWereHurtBeforeTheyCame) {
    EnemySpawn spawn = Group(Mode::Ambush);
    spawn.activeDelayTime = 1;
    const Enemies pack = Spawn(spawn);
    world->Run(0.5f);
    for (EnemyController* sleeper : pack) Hurt(sleeper, 10);
    pack.front()->WaitTimer(0);  // the captain makes the other one come
    world->Run(3);
    for (const EnemyController* sleeper : pack)
        EXPECT_TRUE(sleeper->object->Child("Health Bar - Enemy/Back")->ActiveWithParents()) << sleeper->object->name;
}

TEST_F(Fight, EnemiesThatHideInOnePlaceAppearSideBySide) {
    Pool("Wolf", 4);
    for (const float delay : {0.0f, 1.0f}) {
        EnemySpawn spawn = Group(Mode::Disguised, 4);
        spawn.revealDelay = delay;
        const Enemies pack = Spawn(spawn);
        for (EnemyController* wolf : pack) wolf->object->Position(pack.front()->object->Position());
        const vec3 bush = pack.front()->object->Position();
        PathPointController::InitiateTriggerEvent("Horn");
        EXPECT_LT(distance(pack.front()->object->Position(), bush), 6)
            << delay << ": the group has moved away from its bush";
        for (const EnemyController* one : pack)
            for (const EnemyController* other : pack)
                EXPECT_TRUE(one == other || distance(one->object->Position(), other->object->Position()) > 3) << delay;
        for (EnemyController* wolf : pack) Hurt(wolf, 999);
        world->Run(2);
    }
}

TEST_F(Fight, AGroupFiresItsTriggersOnceAndKeepsCountingAfterItsCaptainDies) {
    using Type = TriggerSet::Type;
    Pool("Wolf", 4);
    EnemySpawn spawn = Group(Mode::Blockage, 4);
    spawn.triggerSetsAND = {
        {.triggerSets = {{Type::After_X_Die, 2, true}}, .isActive = true},
        {.triggerSets = {{Type::OnHit, 0, true}, {Type::OnHit, 0, true}, {Type::OnHit, 0, true}}, .isActive = true}};
    const Enemies pack = Spawn(spawn);
    world->Run(1);
    std::string fired;
    const auto heard = PathPointController::onTrigger.Listen([&](const std::string& name) { fired += name + ", "; });
    for (EnemyController* wolf : pack) {  // the captain dies first
        wolf->DecrementHealth(999, nullptr, false, "");
        world->Run(2);
        fired += "one less, ";
    }
    EXPECT_EQ(fired, "one less, Pack T-0, Pack T-1, one less, one less, one less, ");
}

TEST_F(Fight, AGroupThatDiesBeforeItsFightStillFiresItsEngagedTrigger) {
    Pool("Wolf", 2);
    EnemySpawn spawn = Group(Mode::Wander);
    spawn.activeDelayTime = 30;
    spawn.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::Engaged, 0, true}}, .isActive = true}};
    const Enemies pack = Spawn(spawn);
    PathPointController::InitiateTriggerEvent("Horn");
    world->Run(1);
    for (EnemyController* wolf : pack) Hurt(wolf, 999);
    EXPECT_EQ(PathPointController::FiredTriggers().back(), "Pack T-0") << "the next group waits for this trigger";
}

TEST_F(Fight, TheCaptainCarriesTheBannerAndTheNextCaptainTakesIt) {
    Pool("Wolf", 4);
    const Enemies pack = Spawn(Group(Mode::Blockage, 4));
    std::string carriers;
    for (EnemyController* captain : pack) {
        for (std::size_t i = 0; i < pack.size(); ++i)
            if (pack[i]->object->Child("Sprite/Banner")->Active()) carriers += std::to_string(i);
        carriers += " ";
        Hurt(captain, 999);
    }
    EXPECT_EQ(carriers, "0 1   ") << "two enemies are too few for a banner";
}

TEST_F(Fight, AGroupHasSeventeenWanderPointsAndEachIsUsedOnce) {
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
