/*
 * Puts groups of enemies into small simulated battles and checks how they begin to fight, how they
 * start a new life from the pool, what the player sees of them, and how a group handles its
 * triggers and its captain. A test typically fills the pool, describes a group, adjusts the
 * description, spawns it, and then alternates between events and stretches of world time before it
 * compares results. Because time passes only when a test runs the world, a check right after a
 * call sees the effect of that call alone. Pool sizes matter: they force enemies to be reused, or
 * leave room for two groups at once. Groups that wait are released by the trigger "Horn".
 */
#include "Fight.h"

#include <set>

#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "records/StatInfo.h"

namespace {
/// Returns the state, position and health of each enemy, and whether it is fighting.
std::string Describe(const Enemies& enemies) {
    // Coordinates are rounded to three decimals, so smaller differences do not count when two
    // descriptions are compared. The height is left out.
    std::string text;
    for (EnemyController* enemy : enemies)
        text += fmt::format("{} {:.3f} {:.3f} {} {}; ", ToText(enemy->CurrentState()), enemy->object->Position().x,
                            enemy->object->Position().z, enemy->enemyDetail.health, enemy->IsBattling());
    return text;
}
/// Returns what `Describe` returns. Adds the clip and its frame, the size of the hit effect and the evade rate.
std::string DescribeInFull(const Enemies& enemies) {
    // The sprite details follow in a second pass, after the basic text of the whole group. Two
    // results are therefore equal only if the enemies are in the same order.
    std::string text = Describe(enemies);
    for (EnemyController* enemy : enemies)
        text += fmt::format("{} {} {} {}; ", enemy->Sprite()->CurrentClip()->name, enemy->Sprite()->CurrentFrame(),
                            enemy->object->Child("Effect Sprite")->Get<AnimatedSprite>()->Scale().x,
                            enemy->enemyDetail.EvadeRate());
    return text;
}
// Hurts an enemy without an attacker and without naming an effect. The tests pass 999 for a deadly
// hit and small amounts, such as 10 or 15, for a wound.
void DamageEnemy(EnemyController* enemy, int amount) {
    enemy->DecrementHealth(amount, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
}
}  // namespace

// ---- how groups start to fight

struct SpawnModeCase {
    const char* name;
    SpawnMode mode;
    // If true, the group must leave the summoner alone for ten seconds before "Horn" is fired. If
    // false, it must attack without that trigger.
    bool waitsForTrigger;
    float distance = 40;  // from the group to the summoner, in world units
};
// Modes that give no distance start 40 units away. The two shorter distances are needed because a
// tower group stays where it is, and a DisguisedMove group would not stir while the summoner is
// far off.
constexpr SpawnModeCase SPAWN_MODE_CASES[] = {
    {"Ambush", SpawnMode::Ambush, false},
    {"Blockage", SpawnMode::Blockage, false},
    {"Disguised", SpawnMode::Disguised, true},
    {"Wander", SpawnMode::Wander, true},
    {"DisguisedMove", SpawnMode::Disguised_Move, false, 9},  // waits until the summoner is near
    {"FadeIn", SpawnMode::Fade_In, true},
    {"Chaser", SpawnMode::Chaser, false},
    {"Buffer", SpawnMode::Buffer, false},   // walks along a route, then behaves like Blockage
    {"Tower", SpawnMode::Tower, false, 5},  // does not walk
};

/// Tests that run once for each spawn mode, the way in which a group appears and behaves.
class EnemySpawnModes : public Fight, public testing::WithParamInterface<SpawnModeCase> {
protected:
    // The extra group is added to the stage first and `Fight::SetUp` runs last, so that the base
    // set-up already finds it there.
    void SetUp() override {
        // A Buffer group behaves like this group at the end of its route.
        EnemySpawn& groupAfterRoute = stage.sceneInfo.enemySpawns.emplace_back(DescribeWolfPack(SpawnMode::Blockage));
        groupAfterRoute.name = groupAfterRoute.id = "Horn";
        // Without this, the group would keep the trigger that `DescribeWolfPack` may have assigned
        // to it.
        groupAfterRoute.assignedTriggerName.clear();
        Fight::SetUp();
    }
    // Starts from the usual wolf pack and adds what certain modes need in order to work. It hides
    // the function of the same name in `Fight`, which is why the last line names that class.
    static Enemies Spawn(const SpawnModeCase& modeCase, int wolfCount) {
        EnemySpawn spawn = DescribeWolfPack(modeCase.mode, wolfCount);
        // The second mode is what the group follows once it has appeared. With Wander it waits for
        // the trigger, as the table of cases expects of FadeIn.
        if (modeCase.mode == SpawnMode::Fade_In) spawn.spawnMode2 = SpawnMode::Wander;
        // A Buffer group needs a route. It starts at x 40 and this single stop is at x 50, so it
        // first walks away from the summoner's side.
        if (modeCase.mode == SpawnMode::Buffer) spawn.targetLocations.emplace_back().pos = {50, 0, 10};
        // Gives the tower a way to leave its place: the trigger "Come down" turns it into a
        // Blockage group. "Horn" must not have that effect.
        if (modeCase.mode == SpawnMode::Tower)
            spawn.switchMode = {.newMode = SpawnMode::Blockage, .trigger = "Come down"};
        spawn.assignedSpawnPos.x = modeCase.distance;
        return Fight::Spawn(spawn);
    }
};

// Checks for each mode that the group waits if it should, that it then hits the summoner, and that
// its members take separate places around the summoner.
TEST_P(EnemySpawnModes, WaitsForItsTriggerAndThenFights) {
    const SpawnModeCase& modeCase = GetParam();
    FillPool("Wolf", 2);
    const Enemies pack = Spawn(modeCase, 2);
    ASSERT_EQ(pack.size(), 2u);
    // Copied before any time passes, so that the tower part below can tell whether the wolf has
    // ever moved.
    const vec3 startPosition = pack.front()->object->Position();
    if (modeCase.waitsForTrigger) {
        EXPECT_FALSE(RunUntilSummonerIsHit(10)) << "the trigger has not fired yet";
        PathPointController::InitiateTriggerEvent("Horn");
    }
    EXPECT_TRUE(RunUntilSummonerIsHit(20)) << Describe(pack);
    // Collects more hits before the total is checked. Three hits give 18, which passes; a total of
    // 20 would mean that some hit took a different amount.
    world->Run(8);
    EXPECT_EQ(DamageToSummoner() % 6, 0) << "each hit takes 6 health";

    // This branch returns early, because the battle points below are checked just for groups that
    // walk up to the summoner.
    if (modeCase.mode == SpawnMode::Tower) {  // stays where it is, until a certain trigger changes its spawn mode
        PathPointController::InitiateTriggerEvent("Horn");
        world->Run(2);
        EXPECT_EQ(pack.front()->object->Position(), startPosition);
        PathPointController::InitiateTriggerEvent("Come down");
        world->Run(8);
        EXPECT_NE(pack.front()->object->Position(), startPosition);
        return;
    }

    // Each enemy has a battle point of its own, on the side of the summoner from which it has come.
    const BattlePoint *firstPoint = pack.front()->TargetSurroundPos(), *secondPoint = pack.back()->TargetSurroundPos();
    // An assertion rather than an expectation, since both pointers are dereferenced below.
    ASSERT_TRUE(firstPoint && secondPoint) << Describe(pack);
    EXPECT_NE(firstPoint, secondPoint);
    // The groups come from positive x, at 9, 40 or, after the Buffer route, 50. Their points must
    // therefore be on that side, at x 7.
    for (const BattlePoint* point : {firstPoint, secondPoint}) EXPECT_EQ(point->globalPos.x, 7) << Describe(pack);
}
// The name of each case becomes part of the test's name, where GoogleTest accepts only letters,
// digits and underscores. Names must also be unique within the table.
INSTANTIATE_TEST_SUITE_P(EnemiesTest, EnemySpawnModes, testing::ValuesIn(SPAWN_MODE_CASES),
                         [](const auto& modeCase) { return modeCase.param.name; });

// Lets one wolf patrol between z 0 and z 30 at x 90, counts its turns, and then brings the
// summoner close enough to be attacked.
TEST_F(Fight, APatrolWalksBackAndForthUntilTheSummonerComes) {
    FillPool("Wolf", 1);
    EnemySpawn spawn = DescribeWolfPack(SpawnMode::Blockage, 1);
    spawn.specialRole = EnemySpecialRole::Patroller;
    spawn.isPingPong = true;
    spawn.moveInterval = 1;
    spawn.assignedSpawnPos = {90, 0, 0};
    spawn.targetLocations.emplace_back().pos = {90, 0, 30};
    const Enemies patrol = Spawn(spawn);
    ASSERT_EQ(patrol.size(), 1u);

    int turnCount = 0;
    // The limit is compared with the world clock, not with the time since the patrol was spawned.
    // Steps of 0.1 seconds are short enough to see the wolf near each end.
    for (bool isWalkingBack = false; Time::Now() < 30; world->Run(0.1f)) {
        const float z = patrol.front()->object->Position().z;  // goes from 0 to 30 and back
        // The wolf counts as arrived within one unit of the end it is heading for. After z 29.5
        // has been counted, the next turn needs z below 1, so a pause at one end is not counted
        // twice.
        const bool hasReachedEnd = isWalkingBack ? z < 1 : z > 29;
        if (!hasReachedEnd) continue;
        isWalkingBack = !isWalkingBack;
        ++turnCount;
    }
    EXPECT_GE(turnCount, 4) << Describe(patrol);
    // The patrol must ignore the summoner as long as the summoner stays far away.
    EXPECT_EQ(DamageToSummoner(), 0);

    // Now the summoner is 30 units from the patrol's line, and the wolf has to give up its route
    // to attack.
    SummonerController::summoner->object->Position({60, 0, 0});
    EXPECT_TRUE(RunUntilSummonerIsHit(20)) << Describe(patrol);
}

// Adds nothing to its base. It exists so that the test below forms a suite of its own with the
// same set-up and the same `Spawn`.
class AnySpawnMode : public EnemySpawnModes {};

/// Lets random events happen to three wolves. Afterwards, all wolves that are still alive must begin to fight.
TEST_P(AnySpawnMode, NoSequenceOfEventsKeepsAnEnemyFromFighting) {
    // These three wolves have to serve all 30 seeds, so each round must end with the whole pack
    // back in the pool.
    FillPool("Wolf", 3);
    const StatInfo stun{.affectedStat = BuffType::Stun}, frost{.affectedStat = BuffType::Frost};
    const AilmentDetail ailment{.ailmentType = StatusAilment::Entangle, .affectTime = 1.5f};
    // The events capture the effects above by reference, so that adding and removing refer to the
    // very same object.
    const std::pair<const char*, std::function<void(EnemyController*)>> events[] = {
        {"stunned", [&](EnemyController* enemy) { enemy->AddStat(stun); }},
        {"no longer stunned", [&](EnemyController* enemy) { enemy->RemoveStat(stun); }},
        {"frozen", [&](EnemyController* enemy) { enemy->AddStat(frost); }},
        {"thawed", [&](EnemyController* enemy) { enemy->RemoveStat(frost); }},
        {"made a boss", [](EnemyController* enemy) { enemy->IsBoss(true); }},  // bosses cannot be stunned
        {"entangled", [&](EnemyController* enemy) { enemy->SetStatusAilment(ailment.ailmentType, &ailment); }},
        {"without a target", [](EnemyController* enemy) { enemy->ResetTarget(); }},
        {"looking for a target", [](EnemyController* enemy) { enemy->FindTarget(); }},
        {"changing its state later",
         [](EnemyController* enemy) { enemy->DelayChangeState(EnemyState::MoveToTarget, 0.5f); }},
        {"back from a retreat", [](EnemyController* enemy) { enemy->RetreatRevealFindTarget(); }},
        {"revealed",
         [](EnemyController* enemy) {
             // Random order can pick this event for a wolf that has already been revealed, so it
             // is skipped unless the wolf is hidden.
             if (enemy->IsHidden()) enemy->RevealDisguisedEnemy(true);
         }},
        {"activated", [](EnemyController*) { PathPointController::InitiateTriggerEvent("Horn"); }},
        {"struck", [](EnemyController* enemy) { DamageEnemy(enemy, 15); }},
        {"killed", [](EnemyController* enemy) { DamageEnemy(enemy, 999); }},
    };
    for (int seed = 1; seed <= 30; ++seed) {
        // Seeding makes the sequence repeatable: the seed in a failure message is enough to replay
        // that round.
        Chance::Seed(seed);
        std::string history = "seed " + std::to_string(seed);  // and all events, for the message of a failure
        const Enemies pack = Spawn(GetParam(), 3);
        ASSERT_EQ(pack.size(), 3u) << "an enemy has not returned to the pool";
        // Fifteen events with pauses of up to 0.4 seconds take at most six seconds, so events
        // often interrupt one another.
        for (int i = 0; i < 15; ++i) {
            const int wolf = Chance::IntBelow(0, 3);
            const auto& [name, applyEvent] = events[Chance::IntBelow(0, static_cast<int>(std::size(events)))];
            // A wolf that has been killed and disabled is left alone. The event is still written
            // to the history, which may thus list events that had no effect.
            if (pack[wolf]->Enabled()) applyEvent(pack[wolf]);
            history += fmt::format(", wolf {} {}", wolf, name);
            world->Run(Chance::Between(0, 0.4f));
        }

        // Activate the wolves, end their stuns, and record which of them attack.
        PathPointController::InitiateTriggerEvent("Horn");
        // Declared before the subscriptions, so it is destroyed after them and outlives the
        // listeners that write to it.
        std::set<const Object*> fighters;
        std::vector<Subscription> subscriptions;
        // Random events may have stacked several stuns and frosts on one wolf, so both are removed
        // again and again until the count is zero. Listening starts here, which means that attacks
        // made during the random events do not count.
        for (EnemyController* enemy : pack) {
            while (enemy->life.stunCount > 0) enemy->RemoveStat(stun), enemy->RemoveStat(frost);
            subscriptions.push_back(enemy->AttackOpponentEventHandler.Listen(
                [&](Object* attacker, Object*) { fighters.insert(attacker); }));
        }
        // A wolf is settled if it is dead or has attacked at least once. If the whole pack has
        // died, this is true at once and no time is spent waiting.
        const auto allLivingFight = [&] {
            return std::ranges::all_of(pack, [&](const EnemyController* enemy) {
                return !enemy->Enabled() || fighters.contains(enemy->object);
            });
        };
        // Waits in steps of one second, for at most 25 seconds, and stops as soon as the condition
        // holds.
        for (int second = 0; second < 25 && !allLivingFight(); ++second) world->Run(1);
        ASSERT_TRUE(allLivingFight()) << history << ": " << Describe(pack);

        // Kill them all, so that they return to the pool for the next seed.
        for (EnemyController* enemy : pack) DamageEnemy(enemy, 999);
        // Gives the dead wolves time to fade out. If one were still missing from the pool, the
        // size check of the next seed would fail.
        world->Run(2.5f);
    }
    for (const auto& point : battlePoints) EXPECT_FALSE(point->occupier) << "a dead enemy still occupies a place";
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, AnySpawnMode, testing::ValuesIn(SPAWN_MODE_CASES),
                         [](const auto& modeCase) { return modeCase.param.name; });

TEST_F(Fight, AnEnemyThatBecomesABossRecoversFromItsStun) {
    FillPool("Wolf", 1);
    const StatInfo stun{.affectedStat = BuffType::Stun};
    EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Ambush)).front();
    wolf->AddStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::Stun);
    // The wolf becomes a boss while it is stunned. Being immune from then on must not keep it
    // stuck in the old stun, so the state is checked after the stun has been removed.
    wolf->IsBoss(true);
    wolf->RemoveStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::MoveToTarget);
    wolf->AddStat(stun);
    EXPECT_EQ(wolf->CurrentState(), EnemyState::MoveToTarget) << "bosses cannot be stunned";
}

// ---- enemies that return from their pool for a next life

TEST_F(Fight, RemovingAnOldBuffDoesNotChangeTheNextLife) {
    // With a single wolf in the pool, the second spawn has to reuse the same object. The assertion
    // below makes sure of this.
    FillPool("Wolf", 1);
    const StatInfo slow{.affectedStat = BuffType::MovementSpeedPercent, .increStatValue = -0.5f};
    EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Ambush, 1)).front();
    world->Run(1);
    wolf->AddStat(slow);
    DamageEnemy(wolf, 999);
    world->Run(2);
    ASSERT_EQ(Spawn(DescribeWolfPack(SpawnMode::Ambush, 1)).front(), wolf);
    // The new life never received this buff. Taking back its -0.5 anyway could, for example, raise
    // the multiplier from 1 to 1.5.
    wolf->RemoveStat(slow);
    EXPECT_EQ(wolf->life.buffSpeedMultiplier, 1);
}

TEST_F(Fight, TheDefeatedClipPlaysOnceEvenAfterTheBattle) {
    FillPool("Wolf", 1);
    EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Ambush, 1)).front();
    wolf->defeatedAnim = "Attack";  // the figure has no clip that is meant for this
    world->Run(1);
    DamageEnemy(wolf, 999);
    world->Run(2);
    ASSERT_EQ(Spawn(DescribeWolfPack(SpawnMode::Ambush, 1)).front(), wolf);
    // Checked before any time passes, so the old clip must be gone by the time `Spawn` returns.
    EXPECT_EQ(wolf->Sprite()->CurrentClip()->name, "Spawn") << "the next life starts with its spawn clip";

    world->Run(1);
    DamageEnemy(wolf, 999);
    // The battle ends after the deadly hit but before the next frame, so the wolf has to show its
    // clip in a battle that is already over.
    GameController::GameState(GameController::State::End);
    world->Run(0.3f);
    EXPECT_EQ(wolf->Sprite()->CurrentClip()->name, "Attack")
        << "the defeated clip must play even after the battle has ended";
}

TEST_F(Fight, VisibleEnemiesPlayTheWholeSpawnClipAndOthersOnlyItsEnd) {
    // The first group is still alive when the second one spawns, so the pool must hold enough
    // wolves for both.
    FillPool("Wolf", 4);
    // Returns whether a wolf was visible before its spawn clip began, and with which frame the clip has begun.
    const auto watchSpawn = [this](SpawnMode mode) {
        // The last member of the group, which is not its captain.
        const AnimatedSprite* sprite = Spawn(DescribeWolfPack(mode)).back()->Sprite();
        const auto* shadow = sprite->object->Child("Shadow")->Get<AnimatedSprite>();
        bool wasSeen = false;
        // Looks every 0.02 seconds, for four seconds at most. The condition is tested before time
        // moves on, so the loop stops at the first look that finds the clip playing.
        for (int i = 0; i < 200 && !sprite->IsPlaying("Spawn"); ++i) {
            // A sprite that is switched on can still show nothing. It counts as seen only if its
            // picture has a size or its shadow is not fully transparent.
            wasSeen |= sprite->IsOn() && (sprite->PixelSize() != vec2(0) || shadow->Alpha() > 0);
            world->Run(0.02f);
        }
        return std::pair(wasSeen, sprite->CurrentFrame());
    };
    EXPECT_EQ(watchSpawn(SpawnMode::Blockage), std::pair(/*wasSeen=*/true, /*frame=*/0));
    // An ambushing wolf must stay unseen until its clip begins, and the clip then skips frames 0
    // and 1.
    EXPECT_EQ(watchSpawn(SpawnMode::Ambush), std::pair(/*wasSeen=*/false, /*frame=*/2));
}

// Records a life, spoils the wolves in many ways, and demands that the next life gives exactly the
// same record.
TEST_F(Fight, ANewLifeKeepsNothingOfTheOldOne) {
    FillPool("Wolf", 2);
    const auto recordLife = [this] {
        // The same seed before each recording makes random choices repeat, so a difference can
        // come only from something left over in the wolves or the battle.
        Chance::Seed(3);
        const Enemies pack = Spawn(DescribeWolfPack(SpawnMode::Ambush));
        std::string history;
        // Takes 60 samples, one every 0.25 seconds, which covers 15 seconds of the battle.
        for (int i = 0; i < 60; ++i) {
            history += DescribeInFull(pack) + "\n";
            world->Run(0.25f);
        }
        return history;
    };
    const std::string firstLife = recordLife();

    // Change as much as possible of the wolves before they die.
    const AilmentDetail poison{.ailmentType = StatusAilment::Poison, .affectTime = 99, .healthDrop = 1};
    // These are the wolves of the first recording, which are still alive. The deadly hit comes
    // last in the loop, so that every other change is in place when they die.
    for (EnemyController* wolf : EnemyController::enabledEnemies.All()) {
        wolf->isBoss = false;
        wolf->attackAnimName = "Bite";
        wolf->enemyDetail.modAccuracy = -9;
        wolf->AddStat({.affectedStat = BuffType::MovementSpeedPercent, .increStatValue = 2});
        wolf->AddStat({.affectedStat = BuffType::Frost});
        wolf->AddStat({.affectedStat = BuffType::EvadeRate, .increStatValue = 0.5f});
        // The poison is applied, cleared and applied again, and is still active when the wolf
        // dies. Its 99 seconds would reach far into the next life.
        for (const auto ailment : {StatusAilment::Poison, StatusAilment::Normal, StatusAilment::Poison})
            wolf->SetStatusAilment(ailment, &poison);
        wolf->DecrementHealth(1, SummonerController::summoner, /*isRangeAttack=*/false, "Hurt");  // from the left
        // Due 1.2 seconds from now, when the wolf is already dead. The pending change must not
        // carry over to its next life.
        wolf->DelayChangeState(EnemyState::Retreat, 1.2f);
        wolf->life.attackRangeMultiplier = 4;
        DamageEnemy(wolf, 999);
    }
    world->Run(3);
    // A wolf that was still alive would not be available for the next recording.
    ASSERT_TRUE(EnemyController::enabledEnemies.Empty());
    for (const auto& point : battlePoints) EXPECT_FALSE(point->occupier) << "a dead enemy still occupies a place";

    // Changes to dead wolves must have no effect on their next life.
    for (EnemyController* wolf : EnemyController::enemies.All()) {
        wolf->enemyDetail.health = 1;
        wolf->SetStatusAilment(StatusAilment::Poison, &poison);
        DamageEnemy(wolf, 999);
    }
    EXPECT_EQ(recordLife(), firstLife);

    // The wolves of the second recording are alive here. Disabling them directly skips the death
    // sequence, so the reset must not depend on it.
    for (EnemyController* wolf : EnemyController::enemies.All()) wolf->Enabled(false);
    EXPECT_EQ(recordLife(), firstLife) << "wolves that were disabled instead of killed must also start anew";
}

TEST_F(Fight, ADefeatedEnemyGivesItsManaOnlyOnce) {
    FillPool("Wolf", 1);
    EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Blockage, 1)).front();
    world->Run(1);
    const int mana = SummonerController::TotalMana();
    // Each round kills the wolf and then heals it by 60 while it is still fading out. A wolf that
    // came back to life this way could die, and pay, up to three times.
    for (int i = 0; i < 3; ++i) {
        DamageEnemy(wolf, 999);
        wolf->IncrementHealth(60);
        world->Run(0.1f);
    }
    world->Run(2);
    // One death gives 5 mana; three deaths would give 15. The registry below must likewise name
    // the group just once.
    EXPECT_EQ(SummonerController::TotalMana() - mana, 5);
    EXPECT_FALSE(wolf->Enabled());
    EXPECT_EQ(GameController::deadEnemySpawnRegistry(), std::vector<std::string>{"Pack"});
}

// ---- what the player sees of enemies

TEST_F(Fight, TheEffectOfAHitIsHiddenInTimeEvenIfTheEnemyDies) {
    FillPool("Wolf", 1);
    EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Blockage, 1)).front();
    const Object* effect = wolf->object->Child("Effect Sprite");
    // The first hit leaves the wolf alive and the second kills it. In both cases the effect must
    // be visible after 0.1 seconds and gone after 0.3.
    for (const int damage : {1, 1000}) {
        wolf->DecrementHealth(damage, /*attacker=*/nullptr, /*isRangeAttack=*/false, "Hurt");
        world->Run(0.1f);
        EXPECT_TRUE(effect->Active());
        world->Run(0.2f);
        EXPECT_FALSE(effect->Active());
    }
    EXPECT_TRUE(wolf->Enabled()) << "the dead wolf must still be fading out";
}

/// A fight against enemies that have a clip for sleeping and a health bar.
class Sleepers : public Fight {
protected:
    // Edits the text of the usual wolf files and stores the result under a new name. The files are
    // written before `Fight::SetUp`, and the pool is filled from them afterwards.
    void SetUp() override {
        // These are the wolves of the other tests, with two other clips and a health bar.
        std::string figure = FIGURE_COLLECTION, wolf = WOLF_PREFAB;
        // Each replacement changes just the first match, and the length must equal that of the
        // word searched for. If the word were missing, `replace` would throw.
        figure.replace(figure.find("Hurt"), 4, "Sleep");
        figure.replace(figure.find("Walk"), 4, "Inactive Idle");
        wolf.replace(wolf.find("Figure"), 6, "Sleeper");
        // Inserted before the last closing tag, so the bar becomes a child of the outermost
        // object. This happens after "Figure" was replaced above, so the bar keeps the original
        // collection.
        wolf.insert(wolf.rfind("</Object>"), R"(<Object name="Health Bar - Enemy">
            <SliderController background="Back" foreground="Value"/>
            <Object name="Back"><AnimatedSprite collection="Figure"/></Object>
            <Object name="Value"><AnimatedSprite collection="Figure"/></Object></Object>)");
        content.Write("Collections/Sleeper.json", figure);
        content.Write("Prefabs/Sleeper.xml", wolf);
        Fight::SetUp();
        FillPool("Sleeper", 2);
    }
};

TEST_F(Sleepers, PlayTheirSleepClip) {
    EnemySpawn spawn = DescribeWolfPack(SpawnMode::Wander);
    spawn.canWanderAround = true;
    // With a single allowed type, the choice of what the wolves do while they wait is not left to
    // chance.
    spawn.allowedWanderTypes = {WanderType::Sleep};
    const Enemies pack = Spawn(spawn);
    world->Run(1);
    for (const EnemyController* sleeper : pack) EXPECT_EQ(sleeper->Sprite()->CurrentClip()->name, "Sleep");
}

TEST_F(Sleepers, ShowTheirHealthBarIfTheyWereHurtBeforeTheyCame) {
    EnemySpawn spawn = DescribeWolfPack(SpawnMode::Ambush);
    spawn.activeDelayTime = 1;
    const Enemies pack = Spawn(spawn);
    // Half of the one-second delay has passed, so the wolves are hurt while they are still waiting
    // to come.
    world->Run(0.5f);
    for (EnemyController* sleeper : pack) DamageEnemy(sleeper, 10);
    pack.front()->WaitTimer(0);  // the captain comes now, and makes the other one come, too
    world->Run(3);
    for (const EnemyController* sleeper : pack)
        EXPECT_TRUE(sleeper->object->Child("Health Bar - Enemy/Back")->ActiveWithParents()) << sleeper->object->name;
}

// ---- groups

TEST_F(Fight, EnemiesThatHideInOnePlaceAppearSideBySide) {
    FillPool("Wolf", 4);
    // Zero and one second cover both an immediate and a delayed reveal.
    for (const float delay : {0.0f, 1.0f}) {
        EnemySpawn spawn = DescribeWolfPack(SpawnMode::Disguised, 4);
        spawn.revealDelay = delay;
        const Enemies pack = Spawn(spawn);
        // Puts the whole group in one spot, so the distances checked below can come only from the
        // reveal.
        for (EnemyController* wolf : pack) wolf->object->Position(pack.front()->object->Position());
        const vec3 hidingPosition = pack.front()->object->Position();
        PathPointController::InitiateTriggerEvent("Horn");
        // No time has passed since the trigger, so the wolves must be moved within the trigger
        // call, even with a delay.
        EXPECT_LT(distance(pack.front()->object->Position(), hidingPosition), 6)
            << "with a delay of " << delay << " seconds, the group must appear at its bush";
        for (const EnemyController* first : pack)
            for (const EnemyController* second : pack)
                EXPECT_TRUE(first == second || distance(first->object->Position(), second->object->Position()) > 3)
                    << "with a delay of " << delay << " seconds, two wolves appear in the same place";
        // The pool holds four wolves, and the second round needs them all again.
        for (EnemyController* wolf : pack) DamageEnemy(wolf, 999);
        world->Run(2);
    }
}

TEST_F(Fight, AGroupFiresItsTriggersOnceAndKeepsCountingAfterItsCaptainDies) {
    using Type = TriggerSet::Type;
    FillPool("Wolf", 4);
    EnemySpawn spawn = DescribeWolfPack(SpawnMode::Blockage, 4);
    // The first set waits for two deaths, the second for three hits. The first death brings one
    // death and two hits, which completes neither; the second death completes both.
    spawn.triggerSetsAND = {
        {.triggerSets = {{Type::After_X_Die, 2, true}}, .isActive = true},
        {.triggerSets = {{Type::OnHit, 0, true}, {Type::OnHit, 0, true}, {Type::OnHit, 0, true}}, .isActive = true}};
    const Enemies pack = Spawn(spawn);
    world->Run(1);

    // Fired triggers and the marker "one less" go into the same text, so the comparison checks
    // their order as well as their number.
    std::string log;
    const auto subscription =
        PathPointController::onTrigger.Listen([&](const std::string& name) { log += name + ", "; });
    for (EnemyController* wolf : pack) {  // the captain dies first
        DamageEnemy(wolf, 999);
        world->Run(2);
        log += "one less, ";
    }
    // An enemy that dies counts as hit twice, so the second wolf completes the three hits.
    EXPECT_EQ(log, "one less, Pack T-0, Pack T-1, one less, one less, one less, ");
}

TEST_F(Fight, AGroupThatDiesBeforeItsFightStillFiresItsEngagedTrigger) {
    FillPool("Wolf", 2);
    EnemySpawn spawn = DescribeWolfPack(SpawnMode::Wander);
    spawn.activeDelayTime = 30;
    spawn.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::Engaged, 0, true}}, .isActive = true}};
    const Enemies pack = Spawn(spawn);
    PathPointController::InitiateTriggerEvent("Horn");
    // The group waits 30 seconds before it comes, so after one second it is killed without having
    // fought.
    world->Run(1);
    for (EnemyController* wolf : pack) DamageEnemy(wolf, 999);
    EXPECT_EQ(PathPointController::FiredTriggers().back(), "Pack T-0") << "the next group waits for this trigger";
}

TEST_F(Fight, TheCaptainCarriesTheBannerAndTheNextCaptainTakesIt) {
    FillPool("Wolf", 4);
    const Enemies pack = Spawn(DescribeWolfPack(SpawnMode::Blockage, 4));
    std::string carrierIndices;  // who carries the banner before each death, as indices of `pack`
    // Kills the wolves in the order of `pack`, which is also the order in which they become
    // captain. With four alive, wolf 0 carries the banner; with three, wolf 1 does; with two or
    // one, nobody does, which leaves just the spaces.
    for (EnemyController* captain : pack) {
        for (std::size_t i = 0; i < pack.size(); ++i)
            if (pack[i]->object->Child("Sprite/Banner")->Active()) carrierIndices += std::to_string(i);
        carrierIndices += " ";
        DamageEnemy(captain, 999);
    }
    EXPECT_EQ(carrierIndices, "0 1   ") << "two enemies are too few for a banner";
}

TEST_F(Fight, AGroupHasSeventeenWanderPointsAndEachIsUsedOnce) {
    // The controller is tested alone on a bare object, without spawning a group.
    auto* spawnController = Object::Create("Captain")->Add<EnemySpawnController>();
    spawnController->CurEnemySpawn(std::make_shared<EnemySpawn>(DescribeWolfPack(SpawnMode::Wander)));
    EXPECT_EQ(spawnController->WanderPoints().size(), 17u);

    std::vector<Object*> wanderers;
    // Twenty wanderers compete for 17 points, so there are always some that cannot have a point of
    // their own.
    for (int i = 0; i < 20; ++i) wanderers.push_back(Object::Create("Wanderer"));
    // Asking repeatedly shows that wanderers who move on neither lose points for good nor leave
    // them empty: after three rounds, each of the 17 is occupied.
    for (int round = 0; round < 3; ++round)
        for (Object* wanderer : wanderers) wanderer->Position(spawnController->GetRandomWanderPoint(wanderer));

    int occupiedCount = 0;
    for (const auto& point : spawnController->WanderPoints()) occupiedCount += point->occupier ? 1 : 0;
    EXPECT_EQ(occupiedCount, 17);
}
