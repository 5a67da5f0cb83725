/*
 * Plays short scenes of a fight and checks skills of enemies, traps, obstacles, bushes, switches
 * and reinforcers by their visible results: damage, states, positions, clips and fired triggers.
 * The templates are small texts that the fixture writes before the fight is set up. A test first
 * creates an object or fills a pool, then calls the matching Spawn with a description, and then
 * moves the scene forward with hits, taps, triggers and world->Run. The summoner, the enabled
 * enemies and the fired triggers are reached through static members. Many tests join their
 * observations to one text, so that a single comparison shows the whole course of events.
 */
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
const char* const BUSH_COLLECTION = R"({"name": "Bush", "scale": 1, "pages": ["Bush.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Purple Bush Idle", "rate": 4, "loop": true, "frames": [0, 0]},
            {"name": "Purple Bush Tap", "rate": 4, "loop": false, "frames": [0, 0]},
            {"name": "Purple Bush Tap Effect", "rate": 4, "loop": false, "frames": [0, 0]},
            {"name": "Purple Bush Spread", "rate": 4, "loop": false, "frames": [0, 0]}]})";

// The templates of this file, with their names. Most are wolves with one more skill. "Other" is an enemy that such a
// skill can call.
const std::pair<const char*, const char*> STAGE_PREFABS[] = {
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

// Adds the templates above, a group of reinforcements and the end of the path to the fight of the
// base class. The helpers create objects from those templates.
class StageObjects : public Fight {
protected:
    // The stage and the templates are completed first, so that they are in place when the base
    // class sets up the fight. The end point follows afterwards, because it is an object in the
    // finished scene.
    void SetUp() override {
        // One wolf that is kept for reinforcements. The plan of the static reinforcer at the end
        // of this file calls it by the name "Guards".
        EnemySpawn guards = DescribeWolfPack(SpawnMode::Blockage, 1);
        guards.name = guards.id = "Guards";
        guards.specialRole = EnemySpecialRole::Reinforcement;
        stage.sceneInfo.enemySpawns.push_back(guards);
        // Has to agree with the names of the collection and its clips, which all begin with
        // "Purple Bush".
        stage.sceneInfo.mainBushesColor = BushesColor::Purple;
        content.Write("Collections/Purple Bush.json", BUSH_COLLECTION);
        // The short name becomes a path: "Bomb" is stored as Prefabs/Bomb.xml, and
        // CreateFromPrefab loads it as Prefabs/Bomb.
        for (const auto& [name, text] : STAGE_PREFABS) content.Write(std::string("Prefabs/") + name + ".xml", text);
        Fight::SetUp();
        Object* endPoint = Object::Create("End");
        endPoint->Position({100, 0, 0});
        endPoint->Add<PathPointController>()->AssignPathPointDetail(SceneInfoController::EndPoint());
    }

    template <class T>
    static T* CreateFromPrefab(const char* prefab) {
        // Only copies the template and returns its component. Nothing is spawned here, so a test
        // either calls the Spawn function of the class or uses the component directly.
        return Templates::Load(std::string("Prefabs/") + prefab)->Copy()->Get<T>();
    }
    /// Spawns a wolf from a template that adds a skill to it.
    static EnemyController* SpawnWolf(const char* prefab, vec3 position = {5, 0, 0}) {
        // The pool gets one enemy of this template and the description asks for one wolf, so the
        // spawned wolf is the one with the skill. Its position is set afterwards and replaces the
        // one from the spawn.
        FillPool(prefab, 1);
        EnemyController* wolf = Spawn(DescribeWolfPack(SpawnMode::Blockage, 1)).front();
        wolf->object->Position(position);
        return wolf;
    }
    static void Hit(EnemyController* enemy, int damage) {
        // Counts as a melee hit by the summoner. The tests use 999 to kill, far more than the 60
        // health of a wolf.
        enemy->DecrementHealth(damage, SummonerController::summoner, /*isRangeAttack=*/false, /*effectName=*/"");
    }
    static bool HasFired(const char* trigger) {
        // The tests do not clear this list, so the answer is whether the trigger has fired at any
        // time so far. Tests with several cases therefore give each case its own name.
        const auto& firedTriggers = PathPointController::FiredTriggers();
        return std::find(firedTriggers.begin(), firedTriggers.end(), trigger) != firedTriggers.end();
    }
};
}  // namespace

// ---- skills

TEST_F(StageObjects, AnAreaAttackHurtsUnitsInRangeAndCoolsDown) {
    // The enemy that has this skill is disabled. So only the test uses the skill.
    auto* skill = CreateFromPrefab<ActiveSkill_AoE>("Blaster");
    skill->object->Position({5, 0, 0});
    SummonerController::summoner->characterDetail.evadeRate = -1;  // she never dodges
    // The skill and its timer are switched on by hand, because no active enemy does it here.
    skill->Enabled(true);
    skill->CanRunSkillTimer(true);
    std::string damages;
    for (const int damage : {10, 15, 15}) {
        // Checked before each use: the first time for the initial cooldown of one second, later
        // for the interval after a use.
        EXPECT_FALSE(skill->SkillIsReady());
        // Waits in small steps for at most ten seconds, so a skill that never becomes ready fails
        // the comparison below instead of hanging the test.
        for (int i = 0; i < 100 && !skill->SkillIsReady(); ++i) world->Run(0.1f);
        const int damageBefore = DamageToSummoner();
        skill->UseSkill(damage);
        world->Run(0.01f);
        damages += std::to_string(DamageToSummoner() - damageBefore) + " ";
        // The text has three characters after "12 " and six after "12 18 ". So the skill moves out
        // of range after the second hit and before the third.
        const bool hasHitTwice = damages.size() > 4;
        if (hasHitTwice) skill->object->Position({30, 0, 0});
    }
    EXPECT_EQ(damages, "12 18 0 ") << "1.2 times the plain damage, and none when the summoner is out of range";
}

TEST_F(StageObjects, ReinforcementsUseTheSpawnPointsInTurnAndCountOnlyIfTheyCome) {
    EnemyController* caller = SpawnWolf("Caller", {500, 0, 0});
    auto* skill = caller->object->Get<ActiveSkill_Reinforcement>();
    // SpawnWolf has taken the only enemy from its pool, and no Prongle has been created yet.
    skill->UseSkill();
    EXPECT_EQ(skill->reinforcementCount, 4) << "the pool was empty, so this call must not count";

    // Five enemies wait, but the skill has only four calls. So the fifth call is stopped by the
    // count and not by an empty pool.
    FillPool("Other", 5);
    // Three points for four calls: the fourth enemy must appear at the first point again.
    skill->AssignSpawnPoints({{vec3(300, 0, 0)}, {vec3(400, 0, 0)}, {vec3(600, 0, 0)}});
    std::string spawnPositions;
    for (int i = 0; i < 5; ++i) {  // the fifth call must do nothing
        const std::size_t enemyCountBefore = EnemyController::enabledEnemies.Count();
        skill->UseSkill();
        EnemyController* newestEnemy = nullptr;
        // The last enemy of the list is taken as the newest. This relies on new enemies being
        // added at its end.
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) newestEnemy = enemy;
        // The number of enemies has not changed, so this call has brought nobody and there is no
        // position to note.
        if (EnemyController::enabledEnemies.Count() == enemyCountBefore) continue;
        // The hundreds are enough to tell the spawn points apart.
        spawnPositions += std::to_string(static_cast<int>(newestEnemy->object->Position().x) / 100) + " ";
        EXPECT_EQ(newestEnemy->enemyDetail.mana + newestEnemy->enemyDetail.exp, 0) << "called enemies give no reward";
    }
    EXPECT_EQ(spawnPositions, "3 4 6 3 ");

    // All four calls are used up now. The dead caller gets two seconds to leave the fight, and the
    // skill must then have its full count for the next spawn.
    Hit(caller, 999);
    world->Run(2);
    EXPECT_EQ(skill->reinforcementCount, 4) << "the next life must have all its calls again";
}

TEST_F(StageObjects, LifestealRoundsHalvesToTheEvenNumber) {
    EnemyController* thief = SpawnWolf("Thief");  // heals itself by a quarter of the damage
    thief->enemyDetail.health = 10;
    // A quarter of 10 is 2.5 and becomes 2, so the health rises from 10 to 12. A quarter of 14 is
    // 3.5 and becomes 4, which gives 16. Rounding halves up would already give 13 in the first
    // step. The health carries over between the steps and stays well below 60, so no upper limit
    // can hide an error.
    for (const auto& [damage, expectedHealth] : {std::pair(10, 12), std::pair(14, 16), std::pair(0, 16)}) {
        EnemyBlow blow;
        blow.damage = damage;
        // The event is raised directly, so the damage is exact and no real attack with its own
        // random results is needed.
        thief->onBlow(blow);
        EXPECT_EQ(thief->enemyDetail.health, expectedHealth);
    }
}

TEST_F(StageObjects, TheFirstSpecialAttackInTheListThatIsReadyIsUsed) {
    // The list of the skill has two melee attacks: first the Hook, which cools down for two seconds, then the Jab,
    // which cools down for one.
    auto* skill = CreateFromPrefab<ActiveSkill_SpecialAttack>("Boxer");
    skill->Enabled(true);
    std::string readyAttacks;
    // At 0 seconds no attack is ready. At 1.1 only the Jab is, and since it is not used, it stays
    // ready. At 2.2 both are ready and the Hook wins by its place in the list. Then the Hook is
    // used and no time passes, so the last question gets the Jab. Spit is not a melee attack and
    // does not appear.
    for (int i = 0; i < 4; ++i) {
        auto* attack = skill->GetReadiedSpecialAttack(AttackType::Melee);
        readyAttacks += (attack ? attack->name : "none") + " ";
        if (i == 2 && attack) skill->UseSpecialAttack(*attack);  // so the Hook cools down again
        if (i < 2) world->Run(1.1f);
    }
    EXPECT_EQ(readyAttacks, "none Jab Hook Jab ");
}

TEST_F(StageObjects, AnAilmentAttackPoisonsEvenIfItMisses) {
    SpawnWolf("Snake", {40, 0, 0});  // always misses
    // The summoner must start without an ailment, or the poison found later would prove nothing.
    EXPECT_EQ(SummonerController::summoner->CurrentAilment(), StatusAilment::Normal);
    world->Run(12);
    EXPECT_EQ(SummonerController::summoner->CurrentAilment(), StatusAilment::Poison);
    // No damage shows that no blow has landed, so the poison came from a miss.
    EXPECT_EQ(DamageToSummoner(), 0);
}

TEST_F(StageObjects, AnExplosionHurtsOnlyUnitsInRange) {
    // Both bombs reach 12 units. The far one comes first, because damage and poison of the near
    // one would remain and spoil its expectations.
    for (const auto& [bombX, expectedDamage, expectedAilment] :
         {std::tuple(200.0f, 0, StatusAilment::Normal), std::tuple(9.0f, 16, StatusAilment::Poison)}) {
        // The results are read without any time passing, so the explosion must take effect within
        // the hit that kills the bomb.
        Hit(SpawnWolf("Bomb", {bombX, 0, 0}), 999);
        EXPECT_EQ(DamageToSummoner(), expectedDamage);
        EXPECT_EQ(SummonerController::summoner->CurrentAilment(), expectedAilment);
    }
}

TEST_F(StageObjects, AWoundedEnemyRetreatsOnceForEachThresholdAndComesBack) {
    EnemyController* wolf = SpawnWolf("Coward");
    std::string retreats;
    // The thresholds are 30 and 15. The health falls to 50, then to 12, 11 and 10. The second hit
    // passes both thresholds at once but causes only one retreat, and the third hit uses up the
    // other threshold. The fourth finds none left.
    for (const int damage : {10, 38, 1, 1}) {  // of 60 health; the wolf retreats below a half and below a quarter
        // The wolf has to come back and fight before the next hit, for which it gets up to 30
        // seconds.
        for (int i = 0; i < 300 && !wolf->IsBattling(); ++i) world->Run(0.1f);
        ASSERT_TRUE(wolf->IsBattling()) << ToText(wolf->CurrentState());
        Hit(wolf, damage);
        retreats += wolf->CurrentState() == EnemyState::Retreat ? "yes " : "no ";
    }
    EXPECT_EQ(retreats, "no yes yes no ");
}

TEST_F(StageObjects, MultiplySpawnsOthersWhereTheEnemyHasDied) {
    // One more than the two that the skill calls, so the pool does not limit the result.
    FillPool("Other", 3);
    EnemyController* wolf = SpawnWolf("Twin", {300, 0, 0});
    Hit(wolf, 999);
    // Gives the dead wolf time to leave the list of enabled enemies, so that only the two new ones
    // are counted.
    world->Run(2);
    ASSERT_EQ(EnemyController::enabledEnemies.Count(), 2u);
    // The new enemies need not stand exactly where the wolf died, so 30 units are allowed. That is
    // still far from the summoner.
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
        EXPECT_NEAR(enemy->object->Position().x, 300, 30);
}

TEST_F(StageObjects, AnInvisibleEnemyAppearsWhenItIsHitAfterItsDetection) {
    EnemyController* wolf = SpawnWolf("Ghost", {400, 0, 0});
    PassiveSkill_Invisibility* skill = wolf->InvisibilitySkill();
    // Keeps the wolf in place. If it walked to the summoner, it could come within its reveal
    // radius of 14 and be detected before the test wants it.
    wolf->speed = 0;
    wolf->ActivateEnemy(/*playActivateAnim=*/false);
    wolf->ChangeTarget(SummonerController::summoner);
    // Longer than the delay of half a second before the wolf fades out.
    world->Run(2);
    ASSERT_TRUE(skill->IsInvisible());
    // One damage leaves the wolf alive. The same hit is repeated after the detection and must then
    // have the opposite result.
    Hit(wolf, 1);
    world->Run(1);
    EXPECT_TRUE(skill->IsInvisible()) << "a hit before the detection must not reveal the enemy";
    skill->Detected();
    world->Run(1);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 0.5f) << "a detected enemy is half visible";
    Hit(wolf, 1);
    world->Run(3);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 1);
}

TEST_F(StageObjects, AnInvisibleEnemyAppearsFullyIfItIsHitAsSoonAsItIsDetected) {
    EnemyController* wolf = SpawnWolf("Ghost", {400, 0, 0});
    wolf->ActivateEnemy(/*playActivateAnim=*/false);
    wolf->ChangeTarget(SummonerController::summoner);
    world->Run(2);
    ASSERT_TRUE(wolf->IsInvisible());
    wolf->InvisibilitySkill()->Detected();
    // No frame passes between the detection and this hit. The change to half visibility has hardly
    // begun and must not win over the full one, so the last value has to be 1 and not 0.5.
    Hit(wolf, 1);
    world->Run(3);
    EXPECT_FLOAT_EQ(wolf->Sprite()->Alpha(), 1);
}

// ---- traps

TEST_F(StageObjects, ATrapEnemyHoldsUnitsUntilItIsTappedOrDies) {
    // The copy waits until the spawn below picks it up, which takes an enemy of the class
    // Trapnemy.
    CreateFromPrefab<EnemyController>("Root");
    EnemySpawn trapSpawn = DescribeWolfPack(SpawnMode::Disguised, 1);
    // Replaces the wolf of the pack with one trap, while the rest of the description stays.
    trapSpawn.multipleSpawns = {{EnemyClassType::Trapnemy, 1}};
    // "Horn" is now only the second trigger of the trap. So it starts the trap, but does not show it.
    trapSpawn.assignedTriggerName.clear();
    // The list holds plain enemies. The cast also proves that the spawned one really is a trap.
    auto* trap = dynamic_cast<EnemyTrapController*>(Spawn(trapSpawn).front());
    ASSERT_TRUE(trap);
    trap->object->Position({10, 0, 0});
    PlayerController* summoner = SummonerController::summoner;
    const auto isHeld = [summoner] { return summoner->CurrentAilment() == StatusAilment::Entangle; };
    // The trap lies ten units away and its effect reaches 15, so only the missing trigger can hold
    // it back during these five seconds.
    world->Run(5);
    EXPECT_FALSE(isHeld()) << "the trap's trigger has not fired yet";

    PathPointController::InitiateTriggerEvent("Horn");
    // Neither a stun nor a detection may disturb the trap, which first cools down for one second.
    trap->AddStat({.affectedStat = BuffType::Stun});
    trap->RemoveStat({.affectedStat = BuffType::Stun});
    // The trap is detected after 0.9 of its one second of cooldown, and its state is read at 1.4
    // seconds. A restarted cooldown would last until 1.9 seconds, and the trap would not be
    // preparing yet.
    world->Run(0.9f);
    trap->ActivateEnemy(trap->CurrentState(), /*playActivateAnim=*/true);  // as when a Hunter detects the trap
    world->Run(0.5f);
    EXPECT_EQ(trap->CurrentState(), EnemyState::Preparing) << "the detection must not restart the cooldown";

    int eventCount = 0;
    const Subscription subscription = EnemyTrapController::onWaitingForTaps.Listen([&eventCount] { ++eventCount; });
    std::string tapsUntilFree;
    for (int catchIndex = 0; catchIndex < 2; ++catchIndex) {
        // Waits up to six seconds for the next catch. Before the second one the trap has to cool
        // down again.
        for (int i = 0; i < 60 && !isHeld(); ++i) world->Run(0.1f);
        ASSERT_TRUE(isHeld()) << ToText(trap->CurrentState());
        const int eventCountBefore = eventCount;
        // The template lets the ailment last 90 seconds, so the unit does not come free by itself
        // in this time and the taps below are what frees it.
        world->Run(1.5f);
        EXPECT_GT(eventCount, eventCountBefore) << "the event must fire again until the player frees the unit";
        int tapCount = 0;
        // The limit of nine keeps the test from hanging if taps do not help. The template asks for
        // three taps, which the first catch uses up. For the second catch a single tap is enough.
        for (; isHeld() && tapCount < 9; ++tapCount) trap->object->Call("OnTapEnemyTrap");
        tapsUntilFree += std::to_string(tapCount) + " ";
    }
    EXPECT_EQ(tapsUntilFree, "3 1 ") << "the needed taps are not restored for the second catch";
    // The effect in the template is 2.9 and each catch costs 2, so the fraction is dropped. With
    // rounding it would be 6 in total.
    EXPECT_EQ(DamageToSummoner(), 4) << "2 for each catch";

    // A third catch without any taps, so that only the death of the trap can free the summoner.
    for (int i = 0; i < 60 && !isHeld(); ++i) world->Run(0.1f);
    Hit(trap, 999);
    EXPECT_FALSE(isHeld());
    world->Run(2);
    EXPECT_TRUE(EnemyTrapController::activeEnemyTraps.Empty());
}

TEST_F(StageObjects, EachTapWeakensATrollTrap) {
    struct Case {
        // The template has the damages 30, 20 and 10, and each tap moves on by one. Once all three
        // uses are spent, the damage is 0, and further taps do not change that.
        int tapCount, maxUsage, expectedDamage;  // with a negative maxUsage, taps have no effect
    };
    for (const auto& [tapCount, maxUsage, expectedDamage] :
         {Case{0, 3, 30}, Case{1, 3, 20}, Case{2, 3, 10}, Case{3, 3, 0}, Case{5, 3, 0}, Case{1, -1, 30}}) {
        Object* summoner = SummonerController::summoner->object;
        // The last case has left the summoner on the trap. She must start outside its damage
        // radius of 6, or the new trap would trigger before it is tapped.
        summoner->Position({0, 0, 0});
        auto* trap = CreateFromPrefab<TrollTrapController>("Pit");
        trap->maxUsage = maxUsage;
        EnemySpawn trapSpawn;
        // The name contains both numbers, so each case waits for its own trigger, such as "Pit 1
        // of 3 T-0". An earlier case cannot fulfil the expectation.
        trapSpawn.name = fmt::format("Pit {} of {}", tapCount, maxUsage);
        trapSpawn.assignedSpawnPos = {15, 0, 0};
        trapSpawn.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::After_X_Die, 1, /*isActive=*/false}}}};
        TrollTrapController::Spawn(trapSpawn);
        // The hidden trap still answers that it was hit. Only its usage shows that the tap had no
        // effect.
        EXPECT_TRUE(TrollTrapController::CheckHit({15, 0, 0}, 10));
        EXPECT_EQ(trap->Usage(), 0) << "a tap on a trap that is still hidden must not count";

        world->Run(1);  // the trap becomes visible, because the summoner is near
        // The taps land two units beside the trap, so they need not hit its centre.
        for (int i = 0; i < tapCount; ++i) TrollTrapController::CheckHit({17, 0, 0}, 10);
        const int damageBefore = DamageToSummoner();
        summoner->Position({15, 0, 0});
        world->Run(3);
        EXPECT_EQ(DamageToSummoner() - damageBefore, expectedDamage) << "after " << tapCount << " taps of " << maxUsage;
        EXPECT_FALSE(trap->Enabled());
        // The trigger has to fire in all cases, also when the taps have left no damage.
        EXPECT_TRUE(HasFired((trapSpawn.name + " T-0").c_str()));
        // Removes this trap, so that the taps and the spawn of the next case can only reach the
        // new one.
        trap->object->Destroy();
        world->Run(0.1f);
    }
}

TEST_F(StageObjects, ATrollTrapTriggersOnceEvenIfItIsTappedMeanwhile) {
    auto* trap = CreateFromPrefab<TrollTrapController>("Pit");
    trap->maxUsage = 3;
    // The attack now has a clip to play, which leaves time to tap the trap after it has triggered
    // and before it disappears.
    trap->attackStateAnims = {"Attack"};
    EnemySpawn trapSpawn;
    // Within the damage radius of 6 around the summoner's place, so the trap triggers right after
    // it is spawned.
    trapSpawn.assignedSpawnPos = {5, 0, 0};
    TrollTrapController::Spawn(trapSpawn);
    world->Run(0.2f);
    EXPECT_EQ(DamageToSummoner(), 30);
    EXPECT_TRUE(TrollTrapController::CheckHit({5, 0, 0}, 10));  // taps the trap
    world->Run(3);
    // The tap in the middle of the attack must neither cause a second blow nor change the damage
    // of the first.
    EXPECT_EQ(DamageToSummoner(), 30);
    EXPECT_FALSE(trap->Enabled());

    // Spawns the same object again. It has just played its attack, so "Idle" shows that its
    // animation was set back.
    TrollTrapController::Spawn(trapSpawn);
    EXPECT_TRUE(trap->object->GetBelow<AnimatedSprite>()->IsPlaying("Idle")) << "a reused trap must be reset";
}

// ---- obstacles, bushes, switches and reinforcers

TEST_F(StageObjects, AnObstacleSeparatesBothSidesUntilItIsDestroyed) {
    const auto createLogs = [this] { return CreateFromPrefab<ObstacleController>("Logs"); };
    // Both are made from the same template, so the spawns below find them by the asset name. The
    // test relies on the first spawn taking the first one.
    ObstacleController *gate = createLogs(), *secondGate = createLogs();

    using Type = TriggerSet::Type;
    ObstacleSpawn obstacleSpawn;
    obstacleSpawn.name = "Gate";
    obstacleSpawn.assetName = "Logs";
    obstacleSpawn.trigger = "End";
    obstacleSpawn.position = {50, 0, 0};
    // The gate fires "Gate T-0" after two hits, "Gate T-1" when one more such hit would leave less than half of its
    // health, "Gate T-2" when the gate is broken, and "Gate T-3" at the first hit.
    obstacleSpawn.triggerSetsAND = {{.triggerSets = {{Type::OnHit, 0, true}, {Type::OnHit, 0, true}}, .isActive = true},
                                    {.triggerSets = {{Type::Before_Team_Die, 0, true}}, .isActive = true},
                                    {.triggerSets = {{Type::After_X_Die, 0, true}}, .isActive = true},
                                    {.triggerSets = {}, .isActive = true}};
    ObstacleController::Spawn(obstacleSpawn);
    // The second obstacle stands at the same place and has the same trigger, but faces the other
    // way. The differences between their points therefore come from the direction alone.
    obstacleSpawn.name = "Second";
    obstacleSpawn.faceLeft = true;
    ObstacleController::Spawn(obstacleSpawn);

    // Fetched while all points are free and kept until the gate is broken, when the same point
    // must no longer be valid.
    const Ref<BattlePoint> frontPoint =
        gate->GetNearestBattlePoint({}, /*forPlayerUnit=*/true, ObstacleController::Row::Front);
    ASSERT_TRUE(gate->HasSuchBattlePoint(frontPoint, /*forPlayerUnit=*/true));

    // The player's units stand on the right of the obstacle. Each side has two battle points. The one farther from the
    // obstacle is offered when the other is taken.
    const auto takeAllPoints = [](ObstacleController* obstacle, bool isPlayer) {
        // Marks each offered point as taken and asks again until no point is left. The points stay
        // occupied, so this can be done once for each side of an obstacle.
        std::string positions;
        while (BattlePoint* point =
                   obstacle->GetNearestBattlePoint({0, 0, 0}, isPlayer, ObstacleController::Row::Both)) {
            EXPECT_TRUE(obstacle->HasSuchBattlePoint(point, isPlayer));
            EXPECT_FALSE(obstacle->HasSuchBattlePoint(point, !isPlayer));
            point->occupier = obstacle->object;
            positions += fmt::format("({:.1f} {:.1f})", point->globalPos.x, point->globalPos.z);
        }
        return positions;
    };
    // The mark P0 has the local x 8. It lies at 50 - 8 = 42 for the gate and at 50 + 8 = 58 for
    // the second one, which faces left. The nearer points are 5.2 from the mark and the farther
    // ones 10.4. On the enemies' side 36.8 comes before 31.6, although 31.6 is nearer to the given
    // position. So the row counts first.
    EXPECT_EQ(takeAllPoints(gate, /*isPlayer=*/true), "(47.2 12.0)(52.4 13.3)");
    EXPECT_EQ(takeAllPoints(gate, /*isPlayer=*/false), "(36.8 12.0)(31.6 10.7)");
    EXPECT_EQ(takeAllPoints(secondGate, /*isPlayer=*/true), "(63.2 12.0)(68.4 10.7)");

    // Both obstacles wait for this trigger, but only one can be the active one. The gate, which
    // was spawned first, must be it.
    PathPointController::InitiateTriggerEvent("End");
    EXPECT_EQ(SummonerController::ActiveObstacle(), gate);

    std::string firedMarks;  // for each hit, an "x" for each trigger that has fired
    // The first hit fires only "Gate T-3". After the second, two hits are counted and another 20
    // would leave too little health, so "Gate T-0" and "Gate T-1" follow. The third hit breaks the
    // gate and completes the marks.
    for (const int damage : {20, 20, 60}) {
        gate->DecrementHealth(damage);
        for (const char* trigger : {"Gate T-0", "Gate T-1", "Gate T-2", "Gate T-3"})
            firedMarks += HasFired(trigger) ? "x" : "-";
        firedMarks += " ";
    }
    EXPECT_EQ(firedMarks, "---x xx-x xxxx ");

    EXPECT_TRUE(GameController::deadEnemySpawnRegistry().empty()) << "the broken gate is still visible";
    world->Run(1.5f);
    EXPECT_EQ(GameController::deadEnemySpawnRegistry(), std::vector<std::string>{"Gate"});
    // The second obstacle does not take over by itself. It becomes active only when the trigger
    // fires again.
    EXPECT_FALSE(SummonerController::ActiveObstacle());
    EXPECT_FALSE(gate->HasSuchBattlePoint(frontPoint, /*forPlayerUnit=*/true));
    PathPointController::InitiateTriggerEvent("End");
    EXPECT_EQ(SummonerController::ActiveObstacle(), secondGate);

    // MoveInFrontOfObstacles moves a position to the front of the obstacle. Positions beyond its ends do not change.
    EXPECT_FLOAT_EQ(ObstacleController::MoveInFrontOfObstacles({57, 0, 13}).x, 63.2f);
    EXPECT_FLOAT_EQ(ObstacleController::MoveInFrontOfObstacles({57, 0, 20}).x, 57);
}

TEST_F(StageObjects, ABushShakesInTheStagesColourAndIsResetAfterItHasSpread) {
    auto* bush = CreateFromPrefab<BushesController>("Hedge");
    SceneAssetSpawn bushSpawn;
    bushSpawn.name = "Hedge";
    BushesController::SpawnBushes(bushSpawn);
    // A hidden bush gives an empty text, so the list below shows when it has disappeared as well
    // as what it plays.
    const auto currentClip = [bush] {
        return bush->bushSprite()->object->Active() ? bush->bushAnim()->CurrentClip()->name : "";
    };
    std::string clips = currentClip();
    // The name "Tree" must leave the bush idle, and only its own name makes it shake.
    for (const char* name : {"Tree", "Hedge"}) {  // there is no "Tree"
        BushesController::NudgeBushes(name);
        clips += ", " + currentClip();
    }
    // A tap lasts half a second, so the bush must be idle again after one second.
    world->Run(1);
    clips += ", " + currentClip();
    bush->BushSpread();
    world->Run(1);
    clips += ", " + currentClip();  // empty, because the bush has disappeared
    // Shows the hidden bush again without a new spawn. Its clip reveals whether it was reset when
    // it disappeared or still stands at the end of spreading.
    bush->bushSprite()->object->Active(true);
    clips += ", " + currentClip();
    EXPECT_EQ(clips, "Purple Bush Idle, Purple Bush Idle, Purple Bush Tap, Purple Bush Idle, , Purple Bush Idle");
}

TEST_F(StageObjects, ASwitchFiresOnceAfterEnoughTapsAndSteps) {
    using Tap = SwitchSpawn::TapType;
    // Each case describes a switch, what touches it, and whether that is enough. A count of three
    // needs three touches, so two are too few. A switch for fingers ignores a unit. With a count
    // of zero the first tap is already enough, and the second must do no harm.
    struct Case {
        Tap acceptedTaps;
        int requiredCount;
        std::vector<Tap> interactions;
        bool shouldFire;
    };
    const std::vector<Case> cases{{Tap::Both, 3, {Tap::FingerTap, Tap::UnitCollision, Tap::FingerTap}, true},
                                  {Tap::Both, 3, {Tap::FingerTap, Tap::UnitCollision}, false},
                                  {Tap::FingerTap, 1, {Tap::UnitCollision}, false},
                                  {Tap::FingerTap, 0, {Tap::FingerTap, Tap::FingerTap}, true}};
    for (const Case& testCase : cases) {
        auto* lever = CreateFromPrefab<SwitchController>("Lever");
        SwitchSpawn switchSpawn;
        // The index comes from the address of the case within the vector, so the loop variable
        // must stay a reference. The names "Lever0" to "Lever3" keep the fired triggers of the
        // cases apart.
        switchSpawn.name = "Lever" + std::to_string(&testCase - cases.data());
        switchSpawn.type = "Lever";
        switchSpawn.tapCount = testCase.requiredCount;
        switchSpawn.tapType = testCase.acceptedTaps;
        switchSpawn.activateTrigger = "Horn";
        // The switch fades in after its trigger and is disabled after it has fired. The wait below
        // and the last expectation of each case depend on these two flags.
        switchSpawn.fadeInActivate = switchSpawn.disableOnTapEnd = true;
        SwitchController::Spawn(switchSpawn);
        EXPECT_FALSE(SwitchController::CheckInteraction({}, testCase.interactions.front()))
            << "the switch must wait for its trigger";

        PathPointController::InitiateTriggerEvent("Horn");
        world->Run(1.5f);  // the switch fades in
        // The check only finds the switch. It returns null if this kind of touch is not accepted,
        // and lowering the count is left to the caller.
        for (const Tap interaction : testCase.interactions)
            if (SwitchController* touchedSwitch = SwitchController::CheckInteraction({9, 0, 0}, interaction))
                touchedSwitch->TapCount(touchedSwitch->TapCount() - 1);
        EXPECT_FALSE(HasFired(switchSpawn.asTrigger().c_str())) << "the clip of the switch must end first";
        world->Run(1);
        EXPECT_EQ(HasFired(switchSpawn.asTrigger().c_str()), testCase.shouldFire);
        // A switch that has fired is disabled, while one that still waits for touches stays
        // enabled.
        EXPECT_EQ(lever->Enabled(), !testCase.shouldFire);
        lever->object->Destroy();
        world->Run(0.1f);
    }
}

TEST_F(StageObjects, AStaticReinforcerFollowsItsPlanAndCountsItsDeadEnemies) {
    // The plan needs two enemies. The spare ones show that the number is limited by the plan and
    // not by the pool.
    FillPool("Wolf", 4);
    EnemySpawn campSpawn;
    campSpawn.name = campSpawn.id = "Camp";
    campSpawn.spawnMode = SpawnMode::StaticReinforcer;
    campSpawn.assignedTriggerName = "Horn";
    campSpawn.assignedSpawnPos = {500, 0, 0};
    // One enemy comes 2 seconds after the trigger. Another one follows 15 seconds later: after the usual interval and
    // the delay.
    campSpawn.reinforcements = {"Guards", "Delay - 10", "Guards"};
    campSpawn.spawnCount = 3;
    campSpawn.callInterval = 5;
    campSpawn.activeDelayTime = 2;
    campSpawn.canWalkToEndPath = true;
    campSpawn.targetLocations.resize(2);
    // The way leads from 500 over 520 to 540, so an enemy that stops at the first location is
    // noticed below.
    campSpawn.targetLocations[0].pos = {520, 0, 0};
    campSpawn.targetLocations[1].pos = {540, 0, 0};
    // The camp fires this trigger when all of its enemies have died, because 99 never come.
    campSpawn.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::After_X_Die, 99, true}}, .isActive = true}};
    Object::Create("Camp")->Add<StaticReinforcerController>()->AssignedEnemySpawn(campSpawn);

    // Longer than the delay of two seconds. If that delay already ran before the trigger, an enemy
    // would be there at the first count.
    world->Run(3);
    PathPointController::InitiateTriggerEvent("Horn");
    std::string enemyCounts;
    // The counts are taken 1.8, 2.2, 16.8, 17.4 and 47.4 seconds after the trigger. They lie just
    // before and after the arrivals at 2 and at 2 + 5 + 10 = 17 seconds. The last one shows that
    // nobody comes after the plan has ended.
    for (const float seconds : {1.8f, 0.4f, 14.6f, 0.6f, 30.0f}) {
        world->Run(seconds);
        enemyCounts += std::to_string(EnemyController::enabledEnemies.Count()) + " ";
    }
    EXPECT_EQ(enemyCounts, "0 1 1 2 2 ");
    for (EnemyController* wolf : EnemyController::enabledEnemies.All()) {
        EXPECT_NEAR(wolf->object->Position().x, 540, 8) << "the enemies walk to the last target location";
        // Also checked before the second enemy dies, so the death of the first alone must not fire
        // the trigger.
        EXPECT_FALSE(HasFired("Camp T-0"));
        wolf->ActivateEnemy(/*playActivateAnim=*/false);
        Hit(wolf, 999);
        world->Run(2);
    }
    EXPECT_TRUE(HasFired("Camp T-0"));
}
