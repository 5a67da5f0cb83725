#include "Fight.h"

#include "enemies/ActiveSkill_AoE.h"
#include "enemies/ActiveSkill_Reinforcement.h"
#include "enemies/ActiveSkill_SpecialAttack.h"
#include "enemies/EnemyBlow.h"
#include "enemies/EnemyTrapController.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "enemies/StaticReinforcerController.h"
#include "engine/draw/Animator.h"
#include "records/EnemyClassType.h"
#include "records/StatInfo.h"
#include "things/BushesController.h"
#include "things/ObstacleController.h"
#include "things/SwitchController.h"
#include "things/TrollTrapController.h"

namespace {
// Clips of a purple bush. Each lasts half a second.
const char* const BUSH = R"({"name": "Bush", "scale": 1, "pages": ["Bush.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Purple Bush Idle", "rate": 4, "loop": true, "frames": [0, 0]},
            {"name": "Purple Bush Tap", "rate": 4, "loop": false, "frames": [0, 0]},
            {"name": "Purple Bush Tap Effect", "rate": 4, "loop": false, "frames": [0, 0]},
            {"name": "Purple Bush Spread", "rate": 4, "loop": false, "frames": [0, 0]}]})";

const std::pair<const char*, const char*> TEMPLATES[] = {
    {"Other", R"(<Object from="Prefabs/Wolf"><EnemyController classType="Prongle"/></Object>)"},
    {"Blaster", R"(<Object from="Prefabs/Wolf">
        <ActiveSkill_AoE initialCoolDownTime="1" skillTimeInterval="4"/></Object>)"},
    {"Caller", R"(<Object from="Prefabs/Wolf">
        <ActiveSkill_Reinforcement enemyClass="Prongle" amountToSpawn="1" reinforcementCount="4"
                                   initialCoolDownTime="0" skillTimeInterval="0"/></Object>)"},
    {"Boxer", R"(<Object from="Prefabs/Wolf"><ActiveSkill_SpecialAttack><specialAttacks>
        <SpecialAttack name="Hook" coolDown="2"/><SpecialAttack name="Jab" coolDown="1"/>
        <SpecialAttack name="Spit" dependency="Range"/></specialAttacks></ActiveSkill_SpecialAttack></Object>)"},
    {"Thief", R"(<Object from="Prefabs/Wolf"><PassiveSkill_Lifesteal lifestealAmt="0.25"/></Object>)"},
    {"Snake", R"(<Object from="Prefabs/Wolf"><EnemyController><enemyDetail accuracy="-1"/></EnemyController>
        <PassiveSkill_AilmentAttack><ailmentToCause ailmentType="Poison" affectTime="9"/></PassiveSkill_AilmentAttack>
        </Object>)"},
    {"Bomb", R"(<Object from="Prefabs/Wolf"><PassiveSkill_Kamikaze effectRadius="12" damage="16"/>
        <PassiveSkill_Explode affectRadius="12"><ailmentToCause ailmentType="Poison" affectTime="9"/>
        </PassiveSkill_Explode></Object>)"},
    {"Coward", R"(<Object from="Prefabs/Wolf">
        <PassiveSkill_Retreat healthConditionsForSkill="0.5, 0.25" retreatToCurrentPos="true" retreatDelay="1"/>
        </Object>)"},
    {"Twin", R"(<Object from="Prefabs/Wolf"><PassiveSkill_Multiply enemyClass="Prongle" amountToSpawn="2"/></Object>)"},
    {"Ghost", R"(<Object from="Prefabs/Wolf">
        <PassiveSkill_Invisibility revealRadius="14" fadeOutDelay="0.5"/></Object>)"},
    {"Root", R"(<Object from="Prefabs/Wolf">
        <EnemyTrapController classType="Trapnemy" combatType="Trap" initCoolDownTime="1" maxNudgeHp="3">
          <enemyDetail coolDownSpeed="2"/><trapSkill effect="2.9" effectRadius="15">
            <ailmentToCause ailmentType="Entangle" delayTime="1" affectTime="90"/></trapSkill>
        </EnemyTrapController></Object>)"},
    {"Pit", R"(<Object><TrollTrapController animator="Sprite" damages="30, 20, 10" damageRadius="6"/>
        <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object></Object>)"},
    {"Logs", R"(<Object tag="Obstacle">
        <ObstacleController assetName="Logs" surroundMarks="P0" healthBarSlider="Bar"/>
        <Object name="Sprite"><AnimatedSprite collection="Figure"/></Object>
        <Object name="Bar"><SliderController/></Object><Object name="P0" position="8 0 12"/></Object>)"},
    {"Hedge", R"(<Object><BushesController/>
        <Object name="Bush"><AnimatedSprite collection="Bush"/></Object>
        <Object name="Effect"><AnimatedSprite collection="Bush"/></Object></Object>)"},
    {"Lever", R"(<Object>
        <SwitchController type="Lever" animator="Sprite" effect="Effect" detectBoxWidth="10" detectBoxHeight="7"
                          inactiveAnim="Idle" activeAnim="Walk" triggerAnim="Attack"/>
        <Object name="Sprite"><AnimatedSprite collection="Figure"/></Object>
        <Object name="Effect"><AnimatedSprite collection="Figure"/></Object></Object>)"},
};

class StageObjects : public Fight {
protected:
    void SetUp() override {
        EnemySpawn guards = Group(Mode::Blockage, 1);
        guards.name = guards.id = "Guards";
        guards.specialRole = EnemySpecialRole::Reinforcement;
        stage.sceneInfo.enemySpawns.push_back(guards);
        stage.sceneInfo.mainBushesColor = BushesColor::Purple;
        content.Write("Collections/Purple Bush.json", BUSH);
        for (const auto& [name, text] : TEMPLATES) content.Write(std::string("Prefabs/") + name + ".xml", text);
        Fight::SetUp();
        Object* end = Object::Create("End");
        end->Position({100, 0, 0});
        end->Add<PathPointController>()->AssignPathPointDetail(SceneInfoController::EndPoint());
    }

    template <class T>
    static T* Make(const char* name) {
        return Templates::Load(std::string("Prefabs/") + name)->Copy()->Get<T>();
    }
    /// Spawns a wolf from a template that adds a skill to it.
    static EnemyController* Wolf(const char* name, vec3 place = {5, 0, 0}) {
        Pool(name, 1);
        EnemyController* wolf = Spawn(Group(Mode::Blockage, 1)).front();
        wolf->object->Position(place);
        return wolf;
    }
    static void Hit(EnemyController* enemy, int amount) {
        enemy->DecrementHealth(amount, SummonerController::summoner, false, "");
    }
    static bool Fired(const char* trigger) {
        const auto& fired = PathPointController::FiredTriggers();
        return std::find(fired.begin(), fired.end(), trigger) != fired.end();
    }
};
}  // namespace

// ---- skills

TEST_F(StageObjects, AnAreaAttackHurtsUnitsInRangeAndCoolsDown) {
    auto* skill = Make<ActiveSkill_AoE>("Blaster");  // its enemy is disabled, so only the test uses the skill
    skill->object->Position({5, 0, 0});
    SummonerController::summoner->characterDetail.evadeRate = -1;
    skill->Enabled(true);
    skill->CanRunSkillTimer(true);
    std::string harm;
    for (const int damage : {10, 15, 15}) {
        EXPECT_FALSE(skill->SkillIsReady());
        for (int i = 0; i < 100 && !skill->SkillIsReady(); ++i) world->Run(0.1f);
        const int before = Harm();
        skill->UseSkill(damage);
        world->Run(0.01f);
        harm += std::to_string(Harm() - before) + " ";
        if (harm.size() > 4) skill->object->Position({30, 0, 0});
    }
    EXPECT_EQ(harm, "12 18 0 ");
}

TEST_F(StageObjects, ReinforcementsUseTheSpawnPointsInTurnAndCountOnlyIfTheyCome) {
    EnemyController* caller = Wolf("Caller", {500, 0, 0});
    auto* skill = caller->object->Get<ActiveSkill_Reinforcement>();
    skill->UseSkill();
    EXPECT_EQ(skill->reinforcementCount, 4) << "the pool was empty, so this call must not count";

    Pool("Other", 5);
    skill->AssignSpawnPoints({{vec3(300, 0, 0)}, {vec3(400, 0, 0)}, {vec3(600, 0, 0)}});
    std::string places;
    for (int i = 0; i < 5; ++i) {
        const std::size_t before = EnemyController::enabledEnemies.Count();
        skill->UseSkill();
        EnemyController* called = nullptr;
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) called = enemy;
        if (EnemyController::enabledEnemies.Count() == before) continue;
        places += std::to_string(static_cast<int>(called->object->Position().x) / 100) + " ";
        EXPECT_EQ(called->enemyDetail.mana + called->enemyDetail.exp, 0);
    }
    EXPECT_EQ(places, "3 4 6 3 ");
    Hit(caller, 999);
    world->Run(2);
    EXPECT_EQ(skill->reinforcementCount, 4) << "the next life must have all its calls again";
}

TEST_F(StageObjects, LifestealRoundsHalvesToTheEvenNumber) {
    EnemyController* thief = Wolf("Thief");
    thief->enemyDetail.health = 10;
    for (const auto& [damage, health] : {std::pair(10, 12), std::pair(14, 16), std::pair(0, 16)}) {
        EnemyBlow blow;
        blow.damage = damage;
        thief->onBlow(blow);
        EXPECT_EQ(thief->enemyDetail.health, health);
    }
}

TEST_F(StageObjects, TheFirstSpecialAttackInTheListThatIsReadyIsUsed) {
    auto* skill = Make<ActiveSkill_SpecialAttack>("Boxer");
    skill->Enabled(true);
    std::string told;
    for (int i = 0; i < 4; ++i) {
        auto* blow = skill->GetReadiedSpecialAttack(AttackType::Melee);
        told += (blow ? blow->name : "none") + " ";
        if (i == 2 && blow) skill->UseSpecialAttack(*blow);
        if (i < 2) world->Run(1.1f);
    }
    EXPECT_EQ(told, "none Jab Hook Jab ");
}

TEST_F(StageObjects, AnAilmentAttackPoisonsEvenIfItMisses) {
    Wolf("Snake", {40, 0, 0});
    EXPECT_EQ(SummonerController::summoner->CurrentAilment(), StatusAilment::Normal);
    world->Run(12);
    EXPECT_EQ(SummonerController::summoner->CurrentAilment(), StatusAilment::Poison);
    EXPECT_EQ(Harm(), 0);
}

TEST_F(StageObjects, AnExplosionHurtsOnlyUnitsInRange) {
    for (const auto& [place, harm, ailment] :
         {std::tuple(200.0f, 0, StatusAilment::Normal), std::tuple(9.0f, 16, StatusAilment::Poison)}) {
        Hit(Wolf("Bomb", {place, 0, 0}), 999);
        EXPECT_EQ(Harm(), harm);
        EXPECT_EQ(SummonerController::summoner->CurrentAilment(), ailment);
    }
}

TEST_F(StageObjects, AWoundedEnemyRetreatsOnceForEachThresholdAndComesBack) {
    EnemyController* wolf = Wolf("Coward");
    std::string retreats;
    for (const int damage : {10, 38, 1, 1}) {  // of 60
        for (int i = 0; i < 300 && !wolf->IsBattling(); ++i) world->Run(0.1f);
        ASSERT_TRUE(wolf->IsBattling()) << ToText(wolf->CurrentState());
        Hit(wolf, damage);
        retreats += wolf->CurrentState() == EnemyState::Retreat ? "yes " : "no ";
    }
    EXPECT_EQ(retreats, "no yes yes no ");
}

TEST_F(StageObjects, MultiplySpawnsOthersWhereTheEnemyHasDied) {
    Pool("Other", 3);
    EnemyController* wolf = Wolf("Twin", {300, 0, 0});
    Hit(wolf, 999);
    world->Run(2);
    ASSERT_EQ(EnemyController::enabledEnemies.Count(), 2u);
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
        EXPECT_NEAR(enemy->object->Position().x, 300, 30);
}

TEST_F(StageObjects, AnInvisibleEnemyAppearsWhenItIsHitAfterItsDetection) {
    EnemyController* wolf = Wolf("Ghost", {400, 0, 0});
    PassiveSkill_Invisibility* skill = wolf->InvisibilitySkill();
    wolf->speed = 0;
    wolf->ActivateEnemy(false);
    wolf->ChangeTarget(SummonerController::summoner);
    world->Run(2);
    ASSERT_TRUE(skill->IsInvisible());
    Hit(wolf, 1);
    world->Run(1);
    EXPECT_TRUE(skill->IsInvisible()) << "a hit before the detection must not reveal the enemy";
    skill->Detected();
    world->Run(1);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 0.5f);
    Hit(wolf, 1);
    world->Run(3);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 1);
}

TEST_F(StageObjects, AnInvisibleEnemyStaysVisibleIfItIsHitAsSoonAsItIsDetected) {
    EnemyController* wolf = Wolf("Ghost", {400, 0, 0});
    wolf->ActivateEnemy(false);
    wolf->ChangeTarget(SummonerController::summoner);
    world->Run(2);
    ASSERT_TRUE(wolf->IsInvisible());
    wolf->InvisibilitySkill()->Detected();
    Hit(wolf, 1);
    world->Run(3);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 1);
}

// ---- traps

TEST_F(StageObjects, ATrapEnemyHoldsUnitsUntilItIsTappedOrDies) {
    Make<EnemyController>("Root");
    EnemySpawn record = Group(Mode::Disguised, 1);
    record.multipleSpawns = {{EnemyClassType::Trapnemy, 1}};
    record.assignedTriggerName.clear();  // the trigger starts the trap, but does not show it
    auto* trap = dynamic_cast<EnemyTrapController*>(Spawn(record).front());
    ASSERT_TRUE(trap);
    trap->object->Position({10, 0, 0});
    PlayerController* summoner = SummonerController::summoner;
    const auto isHeld = [summoner] { return summoner->CurrentAilment() == StatusAilment::Entangle; };
    world->Run(5);
    EXPECT_FALSE(isHeld()) << "the trap's trigger has not fired yet";

    PathPointController::InitiateTriggerEvent("Horn");
    trap->AddStat({.affectedStat = BuffType::Stun});
    trap->RemoveStat({.affectedStat = BuffType::Stun});
    world->Run(0.9f);
    trap->ActivateEnemy(trap->CurrentState(), true);  // as when a Hunter detects it
    world->Run(0.5f);
    EXPECT_EQ(trap->CurrentState(), EnemyState::Preparing) << "the detection must not restart the cooldown";
    int calls = 0;
    const Subscription listens = EnemyTrapController::onWaitingForTaps.Listen([&calls] { ++calls; });
    std::string taps;
    for (int grip = 0; grip < 2; ++grip) {
        for (int i = 0; i < 60 && !isHeld(); ++i) world->Run(0.1f);
        ASSERT_TRUE(isHeld()) << ToText(trap->CurrentState());
        const int before = calls;
        world->Run(1.5f);
        EXPECT_GT(calls, before) << "the event must fire again until the player frees the unit";
        int count = 0;
        for (; isHeld() && count < 9; ++count) trap->object->Call("OnTapEnemyTrap");
        taps += std::to_string(count) + " ";
    }
    EXPECT_EQ(taps, "3 1 ");
    EXPECT_EQ(Harm(), 4);

    for (int i = 0; i < 60 && !isHeld(); ++i) world->Run(0.1f);
    Hit(trap, 999);
    EXPECT_FALSE(isHeld());
    world->Run(2);
    EXPECT_TRUE(EnemyTrapController::activeEnemyTraps.Empty());
}

TEST_F(StageObjects, EachTapWeakensATrollTrap) {
    struct Case {
        int taps, maxUsage, harm;
    };
    for (const auto& [taps, maxUsage, harm] :
         {Case{0, 3, 30}, Case{1, 3, 20}, Case{2, 3, 10}, Case{3, 3, 0}, Case{5, 3, 0}, Case{1, -1, 30}}) {
        Object* summoner = SummonerController::summoner->object;
        summoner->Position({0, 0, 0});
        auto* trap = Make<TrollTrapController>("Pit");
        trap->maxUsage = maxUsage;
        EnemySpawn record;
        record.name = fmt::format("Pit {} of {}", taps, maxUsage);
        record.assignedSpawnPos = {15, 0, 0};
        record.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::After_X_Die, 1, false}}}};
        TrollTrapController::Spawn(record);
        EXPECT_TRUE(TrollTrapController::CheckHit({15, 0, 0}, 10));
        EXPECT_EQ(trap->Usage(), 0) << "a tap on a trap that is still hidden must not count";

        world->Run(1);
        for (int i = 0; i < taps; ++i) TrollTrapController::CheckHit({17, 0, 0}, 10);
        const int before = Harm();
        summoner->Position({15, 0, 0});
        world->Run(3);
        EXPECT_EQ(Harm() - before, harm) << taps << " taps of " << maxUsage;
        EXPECT_FALSE(trap->Enabled());
        EXPECT_TRUE(Fired((record.name + " T-0").c_str()));
        trap->object->Destroy();
        world->Run(0.1f);
    }
}

TEST_F(StageObjects, ATrollTrapTriggersOnceEvenIfItIsTappedMeanwhile) {
    auto* trap = Make<TrollTrapController>("Pit");
    trap->maxUsage = 3;
    trap->attackStateAnims = {"Attack"};
    EnemySpawn record;
    record.assignedSpawnPos = {5, 0, 0};
    TrollTrapController::Spawn(record);
    world->Run(0.2f);
    EXPECT_EQ(Harm(), 30);
    EXPECT_TRUE(TrollTrapController::CheckHit({5, 0, 0}, 10));
    world->Run(3);
    EXPECT_EQ(Harm(), 30);
    EXPECT_FALSE(trap->Enabled());
    TrollTrapController::Spawn(record);
    EXPECT_TRUE(trap->object->GetBelow<AnimatedSprite>()->IsPlaying("Idle")) << "a reused trap must be reset";
}

// ---- obstacles, bushes, switches and reinforcers

TEST_F(StageObjects, AnObstacleSeparatesBothSidesUntilItIsDestroyed) {
    const auto make = [this] { return Make<ObstacleController>("Logs"); };
    ObstacleController *gate = make(), *other = make();
    using Type = TriggerSet::Type;
    ObstacleSpawn record;
    record.name = "Gate";
    record.assetName = "Logs";
    record.trigger = "End";
    record.position = {50, 0, 0};
    record.triggerSetsAND = {{.triggerSets = {{Type::OnHit, 0, true}, {Type::OnHit, 0, true}}, .isActive = true},
                             {.triggerSets = {{Type::Before_Team_Die, 0, true}}, .isActive = true},
                             {.triggerSets = {{Type::After_X_Die, 0, true}}, .isActive = true},
                             {.triggerSets = {}, .isActive = true}};
    ObstacleController::Spawn(record);
    record.name = "Second";
    record.faceLeft = true;
    ObstacleController::Spawn(record);

    // The player's units have their places on the right. When the front place is taken, the one behind it is offered.
    const auto places = [](ObstacleController* obstacle, bool isPlayer) {
        std::string told;
        while (BattlePoint* point =
                   obstacle->GetNearestBattlePoint({0, 0, 0}, isPlayer, ObstacleController::Row::Both)) {
            EXPECT_TRUE(obstacle->HasSuchBattlePoint(point, isPlayer));
            EXPECT_FALSE(obstacle->HasSuchBattlePoint(point, !isPlayer));
            point->occupier = obstacle->object;
            told += fmt::format("({:.1f} {:.1f})", point->globalPos.x, point->globalPos.z);
        }
        return told;
    };
    EXPECT_EQ(places(gate, true), "(47.2 12.0)(52.4 13.3)");
    EXPECT_EQ(places(gate, false), "(36.8 12.0)(31.6 10.7)");
    EXPECT_EQ(places(other, true), "(63.2 12.0)(68.4 10.7)");

    PathPointController::InitiateTriggerEvent("End");
    EXPECT_EQ(SummonerController::ActiveObstacle(), gate);
    std::string told;
    for (const int damage : {20, 20, 60}) {
        gate->DecrementHealth(damage);
        for (const char* trigger : {"Gate T-0", "Gate T-1", "Gate T-2", "Gate T-3"}) told += Fired(trigger) ? "x" : "-";
        told += " ";
    }
    EXPECT_EQ(told, "---x xx-x xxxx ");
    EXPECT_TRUE(GameController::deadEnemySpawnRegistry().empty());
    const Ref<BattlePoint> held = gate->GetNearestBattlePoint({}, true, ObstacleController::Row::Front);
    world->Run(1.5f);
    EXPECT_EQ(GameController::deadEnemySpawnRegistry(), std::vector<std::string>{"Gate"});
    EXPECT_FALSE(SummonerController::ActiveObstacle());
    EXPECT_FALSE(gate->HasSuchBattlePoint(held, true));
    PathPointController::InitiateTriggerEvent("End");
    EXPECT_EQ(SummonerController::ActiveObstacle(), other);

    // MoveInFrontOfObstacles moves a place behind the obstacle to its front. A place beyond the end of the obstacle
    // stays as it is.
    EXPECT_FLOAT_EQ(ObstacleController::MoveInFrontOfObstacles({57, 0, 13}).x, 63.2f);
    EXPECT_FLOAT_EQ(ObstacleController::MoveInFrontOfObstacles({57, 0, 20}).x, 57);
}

TEST_F(StageObjects, ABushShakesInTheStagesColourAndIsResetAfterItHasSpread) {
    auto* bush = Make<BushesController>("Hedge");
    SceneAssetSpawn record;
    record.name = "Hedge";
    BushesController::SpawnBushes(record);
    const auto now = [bush] {
        return bush->bushSprite()->object->Active() ? bush->bushAnim()->CurrentClip()->name : "";
    };
    std::string told = now();
    for (const char* name : {"Tree", "Hedge"}) {
        BushesController::NudgeBushes(name);
        told += ", " + now();
    }
    world->Run(1);
    told += ", " + now();
    bush->BushSpread();
    world->Run(1);
    told += ", " + now();
    bush->bushSprite()->object->Active(true);
    told += ", " + now();
    EXPECT_EQ(told, "Purple Bush Idle, Purple Bush Idle, Purple Bush Tap, Purple Bush Idle, , Purple Bush Idle");
}

TEST_F(StageObjects, ASwitchFiresOnceAfterEnoughTapsAndSteps) {
    using Tap = SwitchSpawn::TapType;
    struct Case {
        Tap takes;
        int count;
        std::vector<Tap> uses;
        bool fires;
    };
    const std::vector<Case> cases{{Tap::Both, 3, {Tap::FingerTap, Tap::UnitCollision, Tap::FingerTap}, true},
                                  {Tap::Both, 3, {Tap::FingerTap, Tap::UnitCollision}, false},
                                  {Tap::FingerTap, 1, {Tap::UnitCollision}, false},
                                  {Tap::FingerTap, 0, {Tap::FingerTap, Tap::FingerTap}, true}};
    for (const Case& it : cases) {
        auto* lever = Make<SwitchController>("Lever");
        SwitchSpawn record;
        record.name = "Lever" + std::to_string(&it - cases.data());
        record.type = "Lever";
        record.tapCount = it.count;
        record.tapType = it.takes;
        record.activateTrigger = "Horn";
        record.fadeInActivate = record.disableOnTapEnd = true;
        SwitchController::Spawn(record);
        EXPECT_FALSE(SwitchController::CheckInteraction({}, it.uses.front())) << "the switch must wait for its trigger";
        PathPointController::InitiateTriggerEvent("Horn");
        world->Run(1.5f);
        for (const Tap use : it.uses)
            if (SwitchController* tapped = SwitchController::CheckInteraction({9, 0, 0}, use))
                tapped->TapCount(tapped->TapCount() - 1);
        EXPECT_FALSE(Fired(record.asTrigger().c_str()));
        world->Run(1);
        EXPECT_EQ(Fired(record.asTrigger().c_str()), it.fires);
        EXPECT_EQ(lever->Enabled(), !it.fires);
        lever->object->Destroy();
        world->Run(0.1f);
    }
}

TEST_F(StageObjects, AStaticReinforcerFollowsItsPlanAndCountsItsDeadEnemies) {
    Pool("Wolf", 4);
    EnemySpawn plan;
    plan.name = plan.id = "Camp";
    plan.spawnMode = Mode::StaticReinforcer;
    plan.assignedTriggerName = "Horn";
    plan.assignedSpawnPos = {500, 0, 0};
    plan.reinforcements = {"Guards", "Delay - 10", "Guards"};
    plan.spawnCount = 3;
    plan.callInterval = 5;
    plan.activeDelayTime = 2;
    plan.canWalkToEndPath = true;
    plan.targetLocations.resize(2);
    plan.targetLocations[0].pos = {520, 0, 0};
    plan.targetLocations[1].pos = {540, 0, 0};
    plan.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::After_X_Die, 99, true}}, .isActive = true}};
    Object::Create("Camp")->Add<StaticReinforcerController>()->AssignedEnemySpawn(plan);

    world->Run(3);
    PathPointController::InitiateTriggerEvent("Horn");
    std::string told;
    for (const float seconds : {1.8f, 0.4f, 14.6f, 0.6f, 30.0f}) {
        world->Run(seconds);
        told += std::to_string(EnemyController::enabledEnemies.Count()) + " ";
    }
    EXPECT_EQ(told, "0 1 1 2 2 ");
    for (EnemyController* wolf : EnemyController::enabledEnemies.All()) {
        EXPECT_NEAR(wolf->object->Position().x, 540, 8) << "the enemies walk to the last target location";
        EXPECT_FALSE(Fired("Camp T-0"));
        wolf->ActivateEnemy(false);
        Hit(wolf, 999);
        world->Run(2);
    }
    EXPECT_TRUE(Fired("Camp T-0"));
}
