/*
 * Plays short scenes in a small battle with a summoner, two knights in the pool and two wolves,
 * and checks mana, slots, health and positions after a given time. The fixture adds three skill
 * prefabs to the battle before it is built; a test then gives orders through the static functions
 * of SummonerController and lets the world run until their effect is due. Many run times are
 * chosen to end just before or just after a delay, so changing a duration in the game can break
 * them. The last test puts its own units into the list of followers and calls a healing skill
 * directly.
 */
#include "SmallBattle.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/PathPointController.h"
#include "engine/input/Collider.h"
#include "records/PlayerClassType.h"
#include "units/ActiveSkill_Heal.h"
#include "units/HealController.h"
#include "units/StarfallController.h"
#include "units/TrapController.h"

namespace {
using StayCondition = PathPoint::StayInBattleCondition;

// Pairs of a path and the prefab's text. Attributes such as healAffectedLoopParent and
// aim_container refer to child objects by name, so both must be renamed together; a test also
// looks for the child Shine on a healed unit.
const char* const SKILL_PREFABS[][2] = {
    {"Prefabs/Skill/Heal.xml", R"(
<Object>
  <HealController healAffectedLoopParent="Healing"/>
  <Object name="Heal Effect"><AnimatedSprite collection="Figure"/></Object>
  <Object name="Healing"><Object name="Shine"><AnimatedSprite collection="Figure"/></Object></Object>
</Object>)"},
    {"Prefabs/Skill/Starfall.xml", R"(
<Object>
  <StarfallController aim_container="Aim"/>
  <Object name="Starfall Main"><AnimatedSprite collection="Figure"/></Object>
  <Object name="Aim">
    <Object name="Circle"><AnimatedSprite collection="Figure"/></Object>
    <Object name="Runes"><AnimatedSprite collection="Figure"/></Object>
  </Object>
</Object>)"},
    {"Prefabs/Skill/Trap.xml", R"(
<Object>
  <TrapController spawnDelay="2"/>
  <Object name="Bottom Sprite"><AnimatedSprite collection="Figure"/></Object>
  <Object name="Top Sprite"><AnimatedSprite collection="Figure"/></Object>
</Object>)"},
};

// Tests start with 100 mana, from which the expected amounts below are counted.
class SummonerTest : public SmallBattle {
protected:
    // The prefabs, assets and clips have to be registered before SmallBattle::SetUp builds the
    // battle. The closing assertion protects the tests that access wolves[0] and wolves[1].
    void SetUp() override {
        for (const auto& [path, text] : SKILL_PREFABS) content.Write(path, text);
        AddGameAsset("Skill/", "Starfall");
        AddGameAsset("Skill/", "Trap");
        for (const char* clip : {"Heal Summon", "Heal Summon Loop", "Starfall", "Starfall Explosion",
                                 "Starfall Ground Drops", "Trap Summon", "Trap Explode Bottom"})
            otherClips.push_back(clip);
        SmallBattle::SetUp();
        ASSERT_EQ(EnemyController::enabledEnemies.Count(), 2u);
    }
    /// Selects a skill and uses it at this position, as a touch does.
    static void UseSkill(Skill::Type type, vec3 position) {
        // Selecting must come first, as the other two calls act on the selected skill. A skill
        // that is still cooling down is not selected.
        SummonerController::CurrentActiveSkill(type);
        SummonerController::SetupActiveSkill(position);
        SummonerController::SetTargetForSkill(position);
    }
    // Copies the pointers, so that a test keeps its two wolves under fixed indices even if the
    // list of enabled enemies changes when one dies.
    static std::vector<EnemyController*> Wolves() {
        std::vector<EnemyController*> wolves;
        for (EnemyController* wolf : EnemyController::enabledEnemies.All()) wolves.push_back(wolf);
        return wolves;
    }
};
}  // namespace

// ---- slots, mana and experience

TEST_F(SummonerTest, ALevelUpAddsASlot) {
    const auto slotPositions = [] {
        std::string text;
        for (const auto& slot : SummonerController::GetSummonSlots())
            // "+ 0.0f" turns -0 into 0.
            text += fmt::format("{:.0f},{:.0f} ", slot->transform->LocalPosition().x + 0.0f,
                                slot->transform->LocalPosition().z);
        return text;
    };
    // Three slots lie a third of a circle apart, at a radius of 12.8. The second is at 120
    // degrees: x = 12.8 * 0.87 = 11.1 and z = 12.8 * -0.5 = -6.4, rounded to 11 and -6.
    EXPECT_EQ(slotPositions(), "0,13 11,-6 -11,-6 ");

    SummonerController::summoner->life.levelUpCostMultiplier = 1.5f;  // the level costs 15 mana instead of 10
    SummonerController::Mana(14);
    SummonerController::LevelUp_Summoner();
    EXPECT_FALSE(SummonerController::IsLevellingUp());
    SummonerController::Mana(15);
    SummonerController::LevelUp_Summoner();
    // Refilled so that a second level-up could be paid for. Mana that stays at 15 then shows that
    // the call was refused because one is already running, not for lack of mana.
    SummonerController::Mana(15);
    SummonerController::LevelUp_Summoner();  // ignored: only one level-up at a time
    EXPECT_EQ(SummonerController::Mana(), 15);
    world->Run(5);
    EXPECT_EQ(SummonerController::Level(), 2);
    // Stops the test here if a slot is missing, because the next line accesses the second one.
    ASSERT_EQ(SummonerController::GetSummonSlots().size(), 4u);
    EXPECT_NEAR(SummonerController::GetSummonSlots()[1]->transform->LocalPosition().x, 12.8f, 0.01f)
        << "the second of four slots must be a quarter of the circle after the first";
    EXPECT_FALSE(SummonerController::CanUpgrade()) << "this is the highest level";
}

TEST_F(SummonerTest, UnitsThatWerePaidForArriveAndCanSwapSlots) {
    SummonKnight(0);
    world->Frames(2);
    SummonKnight(1);
    EXPECT_EQ(SummonerController::Mana(), 80) << "each knight costs 10";
    SummonKnight(2);  // ignored: no knight is left in the pool
    EXPECT_EQ(SummonerController::Mana(), 80);
    world->Run(5);
    EXPECT_EQ(PlayerController::enabledFollowers.Count(), 2u);
    EXPECT_FALSE(SummonerController::IsSummoning());
    EXPECT_EQ(SummonerController::summoner->CurrentState(), PlayerController::State::WalkWithSummoner);

    const auto& slots = SummonerController::GetSummonSlots();
    PlayerController* first = PlayerController::UnitWithSummonSlot(slots[0].get());
    // The second knight already stands in the target slot, so this order has to move both of them.
    SummonerController::ReposUnit(first, slots[1].get());
    world->Run(2);
    EXPECT_EQ(PlayerController::UnitWithSummonSlot(slots[1].get()), first);
    EXPECT_TRUE(PlayerController::UnitWithSummonSlot(slots[0].get())) << "the two knights must swap their slots";
}

TEST_F(SummonerTest, ManaAndExperienceAreClamped) {
    SummonerController::IncrementMana(20);
    // Asks for far more than the 120 there is: the mana must stop at 0 instead of becoming
    // negative. TotalMana adds up what was received, 100 + 20, and does not fall when mana is
    // spent.
    SummonerController::DecrementMana(500);
    EXPECT_EQ(SummonerController::Mana(), 0);
    EXPECT_EQ(SummonerController::TotalMana(), 120) << "spent mana must count, too";

    // Experience is held between 0 and 10, the amount this level needs: 99 becomes 10, and -1
    // becomes 0.
    SummonerController::EXP(99);
    EXPECT_EQ(SummonerController::EXP(), 10);
    SummonerController::EXP(-1);
    EXPECT_EQ(SummonerController::EXP(), 0);

    SummonerController::summoner->IsDead(true);
    SummonerController::IncrementMana(20);
    EXPECT_EQ(SummonerController::TotalMana(), 120) << "a dead summoner must receive no mana";
}

// ---- walking and waiting

TEST_F(SummonerTest, SheStaysUntilTheConditionOfThePathPointIsMet) {
    // Fills in the time and the triggers whatever the mode is, so the mode alone decides which of
    // them ends the stay.
    const auto makeCondition = [](StayCondition::Mode mode) {
        StayCondition condition;
        condition.mode = mode;
        condition.stayTime = 2;
        condition.triggers = {"Horn", "Drum"};
        condition.moveRangeExpand = 10;
        return condition;
    };
    SummonerController::StayInBattle(makeCondition(StayCondition::Mode::ByEnemySpawns));
    EXPECT_FALSE(SummonerController::canStayInBattle()) << "there is no enemy to defeat";

    SummonerController::StayInBattle(makeCondition(StayCondition::Mode::ByTime));
    EXPECT_EQ(SummonerController::MoveRangeRadius(), 55) << "she stays, so the condition adds 10 to the usual 45";
    // 1.9 seconds are just short of the stay time of 2. The further 0.2 seconds below make 2.1, so
    // the stay is over and the move range shrinks back from 55 to 45.
    world->Run(1.9f);
    EXPECT_TRUE(SummonerController::canStayInBattle());
    EXPECT_TRUE(SummonerController::IsEngaged());
    world->Run(0.2f);
    EXPECT_FALSE(SummonerController::canStayInBattle());
    EXPECT_EQ(SummonerController::MoveRangeRadius(), 45);

    SummonerController::StayInBattle(makeCondition(StayCondition::Mode::ByTrigger));
    // None of these may end the stay: a repeated Horn must not count as the second trigger, and
    // neither the empty name nor Bell is on the list.
    for (const char* trigger : {"Horn", "Horn", "", "Bell"})
        SummonerController::CheckCanStayInBattle(StayCondition::Mode::ByTrigger, trigger);
    EXPECT_TRUE(SummonerController::canStayInBattle()) << "\"Drum\" has not fired yet";
    SummonerController::CheckCanStayInBattle(StayCondition::Mode::ByTrigger, "Drum");
    EXPECT_FALSE(SummonerController::canStayInBattle());

    world->Run(6);
    // She gets six seconds to return to walking before her speed is measured, as the distance
    // covered in one second.
    const float xBefore = SummonerController::summoner->object->Position().x;
    world->Run(1);
    EXPECT_NEAR(SummonerController::summoner->object->Position().x - xBefore, 10, 0.5f) << "she must walk on";
}

/// A battle with a path point that teleports the summoner 1.5 seconds after she has reached it. The destination is at
/// x = 850000, far from the start.
class LateTeleport : public SummonerTest {
    // The stage must be changed before SummonerTest::SetUp, which builds the battle from it.
    void SetUp() override {
        PathPoint entrance;
        entrance.position = {20, 0, 0};
        entrance.pathPointType = PathPoint::PathPointType::Encounter;
        entrance.teleportTo = "Elsewhere";
        entrance.teleportDelay = 1.5f;
        PathPoint destination;
        // The teleport finds its destination by this name, so it must equal teleportTo.
        destination.name = entrance.teleportTo;
        destination.position = {850000, 0, 0};
        destination.pathPointType = PathPoint::PathPointType::Encounter;
        auto& points = stage.sceneInfo.pathPoints;
        // Inserted behind the first point, so that she starts as usual, reaches the entrance next
        // and has the destination as the point after it.
        points.insert(points.begin() + 1, {entrance, destination});
        SummonerTest::SetUp();
    }
};

TEST_F(LateTeleport, SheStandsStillUntilTheTeleportHappens) {
    const PlayerController* summoner = SummonerController::summoner;
    // Runs until she waits for the teleport.
    for (int frame = 0; frame < 600 && SummonerController::CanMoveForced(); ++frame) world->Frame();
    // The loop above gives up after 600 frames, so a summoner who never reaches the entrance fails
    // the test here instead of hanging it.
    ASSERT_FALSE(SummonerController::CanMoveForced());
    world->Frame();
    const vec3 position = summoner->object->Position();
    // These frames must take less time than the teleport delay of 1.5 seconds, or the teleport
    // itself would change her position. At 60 frames per second they would take 1.33 seconds, and
    // the half second that follows passes the delay.
    for (int frame = 0; frame < 80; ++frame) {
        world->Frame();
        ASSERT_EQ(summoner->object->Position(), position);
        ASSERT_EQ(summoner->CurrentDirection(), 1) << "she must look to the right";
    }
    world->Run(0.5f);
    EXPECT_GT(summoner->object->Position().x, 800000);
}

TEST_F(LateTeleport, SheArrivesEvenIfTheCameraRefocusesInThatFrame) {
    // Runs until she waits for the teleport.
    for (int frame = 0; frame < 600 && SummonerController::CanMoveForced(); ++frame) world->Frame();
    // One second of waiting plus the camera's half second add up to the teleport delay of 1.5
    // seconds. Changing one of these times would pull the two events apart.
    world->Run(1);
    BattleCamera& camera = GameController::TheCamera();
    // A tap stops the camera for half a second. Then the camera follows the summoner again if she is out of view: in
    // the frame of the teleport.
    camera.StopFollowing();
    while (!camera.cameraIsAutoFocus()) world->Frame();
    // Makes sure that the teleport has happened by the time the camera follows her again;
    // otherwise the check below would say nothing about this case.
    ASSERT_GT(SummonerController::summoner->object->Position().x, 800000);
    world->Frame();
    // Reaching a path point fires a trigger with the point's name, so the last trigger tells where
    // she has arrived.
    EXPECT_EQ(PathPointController::FiredTriggers().back(), "Elsewhere") << "she must have reached the destination";
}

TEST_F(LateTeleport, TakesAlongAFollowerWhoIsJustBeingSummoned) {
    // Runs until she waits for the teleport.
    for (int frame = 0; frame < 600 && SummonerController::CanMoveForced(); ++frame) world->Frame();
    world->Run(1);
    // The summoning starts half a second before the teleport and takes longer than one second, so
    // the knight is unfinished when she leaves. He must still arrive beside her and not at the old
    // place.
    SummonKnight(0);
    world->Run(3);
    ASSERT_EQ(PlayerController::enabledFollowers.Count(), 1u);
    EXPECT_GT(PlayerController::enabledFollowers.First()->object->Position().x, 800000);
}

TEST_F(SummonerTest, SheStaysInAFightThatStartsWhileSheSummons) {
    StayCondition condition;
    condition.mode = StayCondition::Mode::ByTime;
    // Longer than the whole test, so that the stay cannot run out and end the fight by itself.
    condition.stayTime = 10;
    SummonerController::StayInBattle(condition);
    world->Run(0.5f);
    ASSERT_FALSE(SummonerController::IsEngaged()) << "she is still drawing her weapon";
    SummonKnight(0);
    // Summoning takes between 1 and 1.3 seconds, so this check falls shortly before its end and
    // the next one shortly after it. She must count as engaged at both times: neither the
    // summoning nor its end may take her out of the fight.
    world->Run(1);
    EXPECT_TRUE(SummonerController::IsSummoning());
    EXPECT_TRUE(SummonerController::IsEngaged());
    world->Run(0.3f);
    EXPECT_FALSE(SummonerController::IsSummoning());
    EXPECT_TRUE(SummonerController::IsEngaged());
}

// ---- skills

TEST_F(SummonerTest, RegenHealsUnitsInTheCircle) {
    SummonKnight(0);
    world->Run(4);
    PlayerController* knight = PlayerController::enabledFollowers.First();
    ASSERT_TRUE(knight);
    PlayerController* summoner = SummonerController::summoner;
    // Nobody may walk or fight from here on, as that would change the health values or carry the
    // knight out of the circle.
    StopAllCharacters();
    knight->CurrentHealth(10);
    summoner->CurrentHealth(10);
    // On the ground, the circle is an ellipse, which is not deep enough to reach the summoner.
    const vec3 healCenter = summoner->object->Position() + vec3(0, 0, 16);
    knight->object->Position(healCenter);

    UseSkill(Skill::Type::Heal, healCenter);
    // 100 mana less 10 for the knight leaves 90.
    EXPECT_EQ(SummonerController::Mana(), 90) << "only the knight must have cost mana, not the skill Regen";
    world->Run(1);
    // While a unit is being healed, it carries the objects that the prefab keeps under Healing.
    EXPECT_TRUE(knight->object->Child("Shine")) << "the knight must glow in the circle";
    world->Run(4);
    // 10 health and three times 10 make 40.
    EXPECT_EQ(knight->CurrentHealth(), 40) << "healed by 10 at the start, and again in each of two loops";
    EXPECT_EQ(summoner->CurrentHealth(), 10);
    // The controller switches itself off once its loops are over.
    EXPECT_FALSE(HealController::healController->Enabled());
}

TEST_F(SummonerTest, RegenReportsHowManyGhostsItRevived) {
    // Declared before the subscription and therefore destroyed after it, because the listener
    // keeps a reference to this variable.
    int revivedCount = 0;
    const Subscription subscription =
        HealController::onGhostHealed.Listen([&revivedCount](int count) { revivedCount += count; });
    SummonKnight(0);
    world->Run(4);
    PlayerController* knight = PlayerController::enabledFollowers.First();
    ASSERT_TRUE(knight);
    // A knight without health does not become a ghost at once, so the test waits 1.5 seconds
    // before it checks.
    knight->CurrentHealth(0);
    world->Run(1.5f);
    ASSERT_TRUE(knight->IsGhost());
    // The first healing by 10 lifts 45 to 55, above the limit, so he revives right at the start of
    // the circle, long before the event is due.
    knight->CurrentHealth(45);  // the ghost revives at 50

    // The ghost follows the summoner, and must not leave the circle.
    SummonerController::GetSkillByType(Skill::Type::Heal)->effectRadius = 60;
    UseSkill(Skill::Type::Heal, knight->object->Position());
    world->Run(1.2f);
    EXPECT_FALSE(knight->IsGhost());
    EXPECT_EQ(revivedCount, 0) << "the event fires when the circle ends";
    world->Run(5);
    EXPECT_EQ(revivedCount, 1);
}

TEST_F(SummonerTest, StarfallHitsEnemiesWithinAnEllipse) {
    StopAllCharacters();
    const auto wolves = Wolves();
    const vec3 center(1000, 0, 0);
    // Both wolves are 19 away from the center, one to the side and one in depth, so only the shape
    // of the area can make a difference between them.
    wolves[0]->object->Position(center + vec3(19, 0, 0));
    wolves[1]->object->Position(center + vec3(0, 0, 19));
    // Starts at -1 to tell an event that never fired from one that reports 0 hits.
    int hitCount = -1;
    const Subscription subscription =
        StarfallController::onStarfallLanded.Listen([&hitCount](int count) { hitCount = count; });
    UseSkill(Skill::Type::AoE, center);
    // Starfall costs 20 of the 100 mana.
    EXPECT_EQ(SummonerController::Mana(), 80);
    SummonerController::CurrentActiveSkill(Skill::Type::AoE);
    EXPECT_FALSE(SummonerController::IsSelectingTargetForSkill()) << "the skill must cool down first";
    world->Run(1);
    // The hit takes 25 of the wolf's 100 health.
    EXPECT_EQ(wolves[0]->enemyDetail.health, 75);
    EXPECT_EQ(wolves[1]->enemyDetail.health, 100) << "the ellipse is less deep than wide";
    EXPECT_EQ(hitCount, 1);
}

TEST_F(SummonerTest, ATrapHurtsEnemiesInAWiderRadiusThanItTriggers) {
    const auto wolves = Wolves();
    for (EnemyController* wolf : wolves) wolf->CachedBoxCollider()->Destroy();  // so that only the position counts
    const vec3 trapPosition(1000, 0, 0);
    // Puts the wolves at these distances beside the trap, lets time pass and adds up their health.
    // As both start with 100, a sum of 200 means that neither was hurt.
    const auto totalHealthAfter = [&](float seconds, float firstOffsetX, float secondOffsetX) {
        wolves[0]->object->Position(trapPosition + vec3(firstOffsetX, 0, 0));
        wolves[1]->object->Position(trapPosition + vec3(secondOffsetX, 0, 0));
        world->Run(seconds);
        return wolves[0]->enemyDetail.health + wolves[1]->enemyDetail.health;
    };
    StopAllCharacters();
    UseSkill(Skill::Type::Trap, trapPosition);
    EXPECT_EQ(SummonerController::Mana(), 85);
    // Using the skill while its only trap is planted costs nothing and starts no cooldown.
    Skill* skill = SummonerController::GetSkillByType(Skill::Type::Trap);
    // Without a cooldown, the trap that is already planted is the only thing left to prevent a
    // second use.
    skill->coolDownTimer = 0;
    UseSkill(Skill::Type::Trap, trapPosition);
    EXPECT_EQ(SummonerController::Mana(), 85);
    EXPECT_EQ(skill->coolDownTimer, 0);

    // StopAllCharacters has taken away their ability to move, and the trap ignores enemies that
    // cannot move, so without this line the next checks would prove nothing.
    for (EnemyController* wolf : wolves) wolf->CanMove(true);
    // One wolf stands right on the trap, but 1.9 seconds are just less than the prefab's
    // spawnDelay of 2.
    EXPECT_EQ(totalHealthAfter(1.9f, 0, 15), 200) << "the trap is not armed yet";
    EXPECT_EQ(totalHealthAfter(2, 12, 15), 200) << "both wolves are outside the trigger radius";
    wolves[0]->CanMove(false);
    EXPECT_EQ(totalHealthAfter(2, 5, 15), 200) << "an enemy that cannot move must not trigger the trap";
    wolves[0]->CanMove(true);
    // At a distance of 5 the first wolf sets off the trap, which has not exploded 0.4 seconds
    // later.
    EXPECT_EQ(totalHealthAfter(0.4f, 5, 15), 200) << "the trap explodes after a delay";
    // Low enough for the explosion to kill this wolf, while the other one survives.
    wolves[0]->enemyDetail.health = 30;
    int killCount = 0;
    const Subscription subscription =
        TrapController::onTrapExploded.Listen([&killCount](int count) { killCount += count; });
    // Both wolves now stand at 15, too far away to trigger a trap, but this one is already
    // triggered and still explodes. If a dead wolf's health ends at 0, a hit of 40 gives 0 + 60.
    EXPECT_EQ(totalHealthAfter(2, 15, 15), 60) << "both wolves are within the explosion";
    EXPECT_EQ(killCount, 1);
}

TEST_F(SummonerTest, AHealerTreatsTheWeakestUnits) {
    // Builds a bare unit without a prefab and enters it in the list of followers by hand, because
    // that is where the healing skill looks for its patients.
    const auto addUnit = [](int health) {
        auto* unit = Object::Create("Patient")->Add<UnitController>();
        unit->classType = PlayerClassType::Knight;
        unit->characterDetail.health = health;
        unit->characterDetail.baseHealth = 100;
        PlayerController::enabledFollowers.Add(unit);
        return unit;
    };
    PlayerController *strong = addUnit(90), *healer = addUnit(50), *weak = addUnit(30);
    auto* skill = healer->object->Add<ActiveSkill_Heal>();
    skill->healTarget = ActiveSkill_Heal::HealTarget::Others;
    skill->healPercentage = 0.125f;  // 12.5 health, which is rounded to the even number 12
    skill->healTargetAmt = 2;
    // The two weakest are weak with 30 and the healer with 50. The mode Others then leaves out the
    // healer without moving up strong, so one patient remains.
    EXPECT_EQ(skill->UseSkill(healer), std::vector{weak}) << "the healer counts as one of the two";
    // 30 + 12 = 42, where the share of 0.125 refers to the full health of 100.
    EXPECT_EQ(weak->CurrentHealth(), 42);
    EXPECT_EQ(strong->CurrentHealth(), 90);

    skill->healTargetAmt = 3;
    skill->healTargetRadius = 10;
    // At a depth of 8 this unit would be inside a circle of radius 10, but the range is less deep
    // than wide.
    weak->object->Position({0, 0, 8});
    skill->healTarget = ActiveSkill_Heal::HealTarget::Both;
    // The order counts, too: the weakest comes first, so the healer with 50 stands before strong
    // with 90.
    EXPECT_EQ(skill->UseSkill(healer), (std::vector{healer, strong}))
        << "the weak unit is outside the range, an ellipse";
}
