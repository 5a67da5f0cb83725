/*
 * Plays out short battles with a summoner, her knights and a wolf or two, and checks how the units
 * fight, move, die, level up and leave. A typical test summons a knight, puts the wolf at a chosen
 * distance, advances the world until some state is reached, and then reads the state of the units.
 * Units, enemies and the summoner are reached through static members of their controllers, so the
 * order of steps within a test matters. Fixtures that need another prefab write it in their
 * constructor, before the battle is set up. The last test needs no battle and checks plain
 * arithmetic.
 */
#include "SmallBattle.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/Stalemate.h"
#include "core/MainController.h"
#include "enemies/Backup.h"
#include "enemies/EnemyBlow.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "engine/sound/Sound.h"
#include "records/DamageInfo.h"
#include "spells/BaseSpellEffect.h"
#include "things/ObstacleController.h"
#include "units/EmotionController.h"
#include "units/UpgradeController.h"

namespace {
// Converts between frames and seconds in the checks below, for example 24 frames to 0.4 seconds.
constexpr float FRAME_SECONDS = 1.0f / 60;

// The common fixture, a battle with one wolf. Because there is only one, the first enabled enemy
// is the wolf that a test means, until a test spawns helpers itself.
class UnitsTest : public SmallBattle {
protected:
    using State = PlayerController::State;

    static constexpr const char* DASH_CLIP = "Battle Walk Dash";

    void SetUp() override {
        // Both changes come before the base class sets up the battle, so that it already works
        // with them. The clip name must be the one that the dash test asks for.
        loopingClips.emplace_back(DASH_CLIP);
        stage.sceneInfo.enemySpawns.front().multipleSpawns.front().amount = 1;  // a single wolf
        SmallBattle::SetUp();
    }
    /// Moves the wolf to this distance in front of the summoner, in world units, and gives it 1000 health. Returns null
    /// if the wolf is dead.
    static EnemyController* PutWolfAt(float distance) {
        EnemyController* wolf = EnemyController::enabledEnemies.First();
        if (!wolf) return nullptr;
        // The place is worked out once, from where the summoner stands at this moment. The
        // distance changes as soon as she or the wolf walks, so tests that need it again call this
        // method again. A negative distance puts the wolf on her other side.
        wolf->object->Position(SummonerController::summoner->object->Position() + vec3(distance, 0, 0));
        // The high health keeps the wolf alive through many blows of about 10 damage. Each call
        // refills it, and tests compare against exactly 1000 to notice the first hit.
        wolf->enemyDetail.health = 1000;
        return wolf;
    }
    /// Summons a knight and waits until it has joined the summoner. Returns the first of all units that have joined
    /// her, which can be an earlier one, or null if there is none.
    PlayerController* SummonAndGetKnight() {
        // Uses slot 0. A test that wants a second knight summons it into slot 1 itself.
        SmallBattle::SummonKnight(0);
        world->Run(3);
        return PlayerController::enabledFollowers.First();
    }
};

/// A battle in which the knights heal themselves instead of attacking.
class Healers : public UnitsTest {
protected:
    // GoogleTest runs the constructor before SetUp, so the changed prefab is in place when the
    // battle is set up.
    Healers() {
        std::string knight = SMALL_BATTLE_PREFABS[1][1];  // the template of the knights
        // The skill is inserted directly in front of the UpgradeController tag and so becomes its
        // sibling. If the template no longer contained that tag, find would return npos and insert
        // would throw std::out_of_range.
        knight.insert(knight.find("<UpgradeController>"),
                      R"(<ActiveSkill_Heal healTarget="Self" healPercentage="1"/>)");
        content.Write("Prefabs/Player/Knight.xml", knight);
    }
};

/// A battle in which the knights have health bars.
class HealthBars : public UnitsTest {
protected:
    HealthBars() {
        std::string knight = SMALL_BATTLE_PREFABS[1][1];  // the template of the knights
        // The last closing tag belongs to the outermost object, so the bar becomes a direct child
        // of the knight. The test relies on this when it looks up the path "Health Bar -
        // Player/Back".
        knight.insert(knight.rfind("</Object>"), R"(<Object name="Health Bar - Player">
            <SliderController background="Back" foreground="Value"/>
            <Object name="Back"><Sprite/></Object><Object name="Value"><Sprite/></Object></Object>)");
        content.Write("Prefabs/Player/Knight.xml", knight);
    }
};

/// A battle in which logs can block the summoner's way.
class Barricades : public UnitsTest {
protected:
    Barricades() {
        // The names in the attributes have to match the child objects: P0 is the place to attack
        // from and Bar holds the slider. The health is so high that a knight cannot break the logs
        // during the test.
        content.Write("Prefabs/Logs.xml", R"(<Object tag="Obstacle">
            <ObstacleController assetName="Logs" initialHealth="1000000" surroundMarks="P0" healthBarSlider="Bar"/>
            <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object>
            <Object name="Bar"><SliderController/></Object><Object name="P0"/></Object>)");
    }
};
}  // namespace

TEST_F(HealthBars, BlinkWhileHealthIsLow) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    const auto* bar = knight->object->Child("Health Bar - Player/Back")->Get<Sprite>();
    // The values cross the limit of 25 in both directions. The second 30 shows that the blinking
    // stops again and leaves the bar fully opaque.
    for (const int health : {30, 20, 30}) {
        knight->CurrentHealth(health);
        // The alpha is read only once after this wait, so the wait has to end at a moment when a
        // blinking bar is partly transparent.
        world->Run(0.4f);
        const bool isLow = health == 20;  // less than a quarter of the full health, which is 100
        EXPECT_EQ(bar->Alpha() < 1, isLow) << "with " << health << " health";
    }
}

TEST_F(UnitsTest, AttackHitsInTheFrameSetForItsClip) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    EnemyController* wolf = PutWolfAt(30);
    ASSERT_TRUE(wolf);
    wolf->enemyDetail.modDefense = 0.25f;
    // Waits for at most 20 seconds, so that a knight that never attacks fails the assertion below
    // instead of hanging the test. The other loops with a frame limit work in the same way.
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    ASSERT_TRUE(knight->Sprite()->IsPlaying("Attack"));
    int framesUntilHit = 0;
    // Counts from the first frame in which the attack clip is seen to the first in which the wolf
    // has lost health. The expected 0.4 seconds are 24 frames, and the tolerance allows about two
    // frames more or less.
    for (; framesUntilHit < 120 && wolf->enemyDetail.health == 1000; ++framesUntilHit) world->Frame();
    EXPECT_EQ(wolf->enemyDetail.health, 993) << "the wolf's defence leaves 7.5 of 10 damage, which is rounded down";
    EXPECT_NEAR(static_cast<float>(framesUntilHit) * FRAME_SECONDS, 0.4f, 2 * FRAME_SECONDS)
        << "the fourth frame of a clip with 10 frames per second must hit";

    wolf->enemyDetail.modEvadeRate = 3;  // the wolf dodges every attack
    world->Run(5);
    EXPECT_EQ(wolf->enemyDetail.health, 993) << "the wolf must dodge";
}

TEST_F(UnitsTest, ACriticalAttackHasItsOwnSound) {
    Object::Create("Root")->Add<MainController>();
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(PutWolfAt(30));
    knight->characterDetail.modCriticalRate = 2;  // every attack is critical
    Sound::Open({});                              // without content every sound name is accepted
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    // This is asked as soon as the attack clip has been seen, without another frame, so the sound
    // must have started by then and must not wait for the hit.
    EXPECT_TRUE(Sound::HasStarted("SFX_Knight_RangedCritical"));  // melee units have this sound, too
}

TEST_F(UnitsTest, WalkClipIsPlayedFasterAtHigherSpeed) {
    const PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    const AnimatedSprite* sprite = knight->Sprite();
    const float clipSeconds = sprite->ClipLength("Walk");
    for (const float speed : {10.0f, 15.0f, 30.0f}) {
        SummonerController::summoner->speed = speed;  // the knight keeps pace with her
        // Gives the knight a few frames to take up the new speed before the clip is measured.
        world->Run(5 * FRAME_SECONDS);
        // The clip time is compared across a single frame. If a clip of 1 second goes from 0.99 to
        // 0.01, the difference is -0.98, and adding the clip length gives the true 0.02. Without a
        // restart the sum is 1.02, which fmod also reduces to 0.02. The length is added first
        // because fmod keeps the sign of a negative value.
        const float clipTimeBefore = sprite->ClipTime();
        world->Frame();
        ASSERT_TRUE(sprite->IsPlaying("Walk"));
        // The clip may have started again. Then its time is now less than before.
        const float playedSeconds = std::fmod(sprite->ClipTime() - clipTimeBefore + clipSeconds, clipSeconds);
        // The knight's own speed is the one at which the clip runs at its normal rate. At half
        // that speed, a frame of the world must advance the clip by half a frame.
        EXPECT_NEAR(playedSeconds, speed / knight->speed * FRAME_SECONDS, 0.001f);
    }
}

TEST_F(UnitsTest, FightersInMeleeAreDrawnApart) {
    const PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    const EnemyController* wolf = PutWolfAt(30);
    for (int frame = 0; frame < 1200 && !wolf->IsBattling(); ++frame) world->Frame();

    for (int frame = 0; frame < 120; ++frame) {
        world->Frame();
        // If the extra step leaves the offset as it was, the figure has reached its drawn place. A
        // figure may still be shifted during other clips, so the check fails only if it is shifted
        // while the idle clip plays.
        const vec3 offsetBefore = FigureSpacing::DrawOffset(knight->object);
        FigureSpacing::SpreadFigures();  // an extra step, which shows whether the knight is being moved
        const bool isMoved = FigureSpacing::DrawOffset(knight->object) != offsetBefore;
        EXPECT_FALSE(isMoved && knight->Sprite()->IsPlaying("Idle")) << "the knight must not slide while it stands";
    }

    // Spreading changes where figures are drawn, not where the objects are. That is why the same
    // pair of fighters can be less than 9 units apart in the game and more than 11 on the screen.
    const vec3 realOffset = wolf->object->Position() - knight->object->Position();
    const vec3 drawnOffset = FigureSpacing::DrawnPosition(wolf->object) - FigureSpacing::DrawnPosition(knight->object);
    EXPECT_LT(std::abs(realOffset.x), 9) << "fighters in melee must be close to each other";
    EXPECT_GT(std::abs(drawnOffset.x), 11) << "their figures must be drawn further apart";
    EXPECT_EQ(PlayerController::SelectPlayer(FigureSpacing::DrawnPosition(knight->object)), knight)
        << "a touch must select the knight where its figure is drawn";
}

TEST_F(UnitsTest, AUnitThatIsInterruptedWhileSteppingAsideDoesNotFreeze) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(PutWolfAt(30));
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    // The attack has to be over first, since the test wants a knight that steps aside from an idle
    // stance. The assertion after SetSteppingAside confirms that it worked.
    for (int frame = 0; frame < 120 && knight->CurrentMobility() != Character::Mobility::Idle; ++frame) world->Frame();

    knight->SetSteppingAside(true);  // makes room for another figure
    ASSERT_EQ(knight->CurrentMobility(), Character::Mobility::SteppingAside);
    // The clip is started on the sprite directly and not through the unit, so the unit has to find
    // out by itself that its own clip was replaced.
    knight->Sprite()->PlayFromFrame("Summon", 8);  // the interruption: the last two frames of another clip
    for (int frame = 0; frame < 120 && knight->Sprite()->IsPlaying("Summon"); ++frame) world->Frame();
    // A few frames for the unit to pick its next clip. IsPlaying without a name accepts whichever
    // clip that is.
    world->Run(3 * FRAME_SECONDS);
    EXPECT_TRUE(knight->Sprite()->IsPlaying()) << "the figure must play its next clip";
}

TEST_F(UnitsTest, ABattlePointOutsideTheRingAroundAUnitJoinsTheRingOnceItIsTaken) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    const EnemyController* wolf = PutWolfAt(30);
    for (int frame = 0; frame < 1200 && !(wolf->IsBattling() && knight->IsBattling()); ++frame) world->Frame();

    // This is a copy, so the comparison further down can tell whether the knight's own ring has
    // changed in the meantime.
    const auto ring = knight->SurroundPoints();  // where enemies can stand to attack the knight
    ASSERT_FALSE(ring.empty());
    for (BattlePoint* point : ring) point->occupier = wolf->object;  // no place is left in the ring
    BattlePoint* outerPoint = knight->GetNearestSurroundPos(wolf->object->Position());
    ASSERT_TRUE(outerPoint);
    EXPECT_EQ(knight->SurroundPoints(), ring) << "GetNearestSurroundPos alone must not change the ring";
    // Finding a point and adding it to the ring are separate steps. A unit may look for a place
    // without taking it, so only this call may extend the ring.
    knight->AddSurroundPoint(outerPoint);
    EXPECT_TRUE(knight->HasSurroundPoint(outerPoint));
}

TEST_F(Barricades, AUnitWhoseBattlePointIsTakenFindsANewOne) {
    // Logs block the way, and the wolf waits behind them.
    Templates::Load("Prefabs/Logs")->Copy();
    const vec3 summonerPosition = SummonerController::summoner->object->Position();
    ObstacleSpawn obstacleSpawn;
    // The asset name refers to the one in the prefab above, and the name is what GetObstacle is
    // asked for below.
    obstacleSpawn.name = obstacleSpawn.assetName = "Logs";
    obstacleSpawn.trigger = "Start";
    // The logs stand 20 units ahead of the summoner and the wolf 35, so the logs are between them.
    obstacleSpawn.position = summonerPosition + vec3(20, 0, 0);
    ObstacleController::Spawn(obstacleSpawn);
    SummonerController::ActiveObstacle(ObstacleController::GetObstacle("Logs"));
    ASSERT_TRUE(PutWolfAt(35));

    const PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    world->Run(5);
    ASSERT_TRUE(knight->IsBattling()) << "the knight has not begun to fight";

    BattlePoint* battlePoint = knight->CurBattlePoint();
    Object* otherOccupier = Object::Create("Other");
    // The place is taken away without telling the knight, who must notice it from the point
    // itself, choose another point and go on fighting.
    battlePoint->occupier = otherOccupier;
    world->Run(3);
    EXPECT_EQ(battlePoint->occupier, otherOccupier) << "the knight must not take the place back";
    EXPECT_NE(knight->CurBattlePoint(), battlePoint);
    EXPECT_TRUE(knight->IsBattling());
}

TEST_F(UnitsTest, FindsOtherUnitsAndFreePlaces) {
    PlayerController* firstKnight = SummonAndGetKnight();
    ASSERT_TRUE(firstKnight);
    SmallBattle::SummonKnight(1);
    world->Run(3);
    // With two knights in play the result has one element, because a unit does not count itself
    // among the others.
    const std::vector<PlayerController*> otherKnights = firstKnight->GetFollowers(PlayerClassType::Knight);
    ASSERT_EQ(otherKnights.size(), 1u);
    const PlayerController* secondKnight = otherKnights[0];
    EXPECT_FALSE(secondKnight->FollowersAreEngaged());
    EnemyController* wolf = PutWolfAt(30);
    for (int frame = 0; frame < 1200 && !firstKnight->IsBattling(); ++frame) world->Frame();
    // The question goes to the knight who need not be fighting: it has to learn from its comrade
    // that the group is engaged and which enemy is being attacked.
    EXPECT_TRUE(secondKnight->FollowersAreEngaged() && secondKnight->ComradeIsAttacking(wolf));
    EXPECT_FALSE(secondKnight->ComradeIsAttacking(wolf, AttackType::Range)) << "knights attack in melee";
    wolf->object->Position(firstKnight->object->Position() + vec3(5, 0, 0));
    EXPECT_EQ(firstKnight->GetEnemyInRange({wolf}), wolf);

    // The queue is static and shared by all units. The check for exactly one order therefore also
    // shows that nothing earlier in this test has left one behind.
    firstKnight->AddToChosenToMoveQueues(GameController::GetBattlePoint(0));
    const auto moveOrders = PlayerController::chosenToMoveQueues();
    ASSERT_EQ(moveOrders.size(), 1u);
    EXPECT_TRUE(moveOrders[0].player == firstKnight && moveOrders[0].moveToPoint == GameController::GetBattlePoint(0));

    const vec3 summonerPosition = SummonerController::summoner->object->Position();
    constexpr float RADIUS = 20;
    const GameController::Points pointsInRange = GameController::GetInRangeBattlePoints(summonerPosition, RADIUS);
    BattlePoint* nearestPoint = GameController::GetNearestBattlePoint(summonerPosition, summonerPosition, RADIUS);
    ASSERT_TRUE(nearestPoint);
    // One overload searches a radius and the other a given list of points. Both must agree, since
    // the list was collected with the same centre and radius.
    EXPECT_EQ(nearestPoint, GameController::GetNearestBattlePoint(summonerPosition, pointsInRange));
    // Excluding a circle of radius 1 around the nearest point rules out that point itself, so the
    // search must not return it again.
    EXPECT_NE(nearestPoint, GameController::GetNearestBattlePoint(summonerPosition, summonerPosition, RADIUS,
                                                                  /*excludedCentre=*/nearestPoint->globalPos,
                                                                  /*excludedRadius=*/1));
    BattlePoint* randomPoint = GameController::GetRandomBattlePoint(summonerPosition, summonerPosition, RADIUS);
    // A count of exactly 1 shows that the random point lies within the radius and that the list
    // does not contain it twice.
    EXPECT_EQ(std::ranges::count(pointsInRange, randomPoint), 1);
    EXPECT_EQ(GameController::GetSurroundBattlePoints_HexRad2(GameController::GetBattlePoint(0)).size(), 18u)
        << "there must be 6 points in the inner ring and 12 in the outer one";
}

TEST_F(UnitsTest, ADefeatedUnitBecomesAGhostAndThenRevives) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    // The stun ends during the death clip. That must not make the unit stand up.
    const StatInfo stun{BuffType::Stun, 1, 0};
    knight->AddStat(stun);
    knight->CurrentHealth(0);
    // Lets the death begin while the knight is still stunned, so that removing the stun falls into
    // the death clip.
    world->Frames(3);
    knight->RemoveStat(stun);
    world->Run(1.5f);
    EXPECT_TRUE(knight->IsGhost());
    // A unit moves from one list to the other when it becomes a ghost, and back when it revives.
    // It must not be in both.
    EXPECT_TRUE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::enabledFollowers.Has(knight));

    // The ghost gains a quarter of its health every three seconds and revives at half.
    world->Run(7.5f);
    // With 100 health the ghost has 25 after three seconds and 50 after six, which is enough to
    // revive. The rest of the 7.5 seconds is for getting up and joining the summoner again.
    EXPECT_FALSE(knight->IsDead());
    EXPECT_TRUE(PlayerController::enabledFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_EQ(knight->CurrentState(), State::WalkWithSummoner);
}

TEST_F(UnitsTest, AGhostThatWasDismissedDoesNotRevive) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    knight->CurrentHealth(0);
    world->Run(2);
    ASSERT_TRUE(knight->IsGhost());
    knight->DisableFollower();
    world->Run(0.2f);
    // This revival comes after the dismissal and must have no effect. The two seconds that follow
    // give a wrongly revived knight time to show up in the list.
    knight->Revive(/*playSound=*/false);
    world->Run(2);
    EXPECT_FALSE(knight->Enabled());
    EXPECT_TRUE(PlayerController::enabledFollowers.Empty());
}

TEST_F(UnitsTest, LevelUpCostsManaDismissalReturnsHalfAndTheNextLifeStartsAnew) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    EXPECT_EQ(SummonerController::Mana(), 90) << "a knight costs 10 of 100";

    knight->life.levelUpCostMultiplier = 0.8f;  // the next level costs 4 instead of 5
    // Checks both sides of the price: 3 mana is one too little, and 4 is exactly enough and leaves
    // 0.
    SummonerController::Mana(3);
    EXPECT_FALSE(knight->CanUpgrade());
    SummonerController::Mana(4);
    EXPECT_TRUE(knight->CanUpgrade());
    // LevelUp_Player takes no unit but works on the chosen one, so the choice has to come first.
    // The knight stays chosen and is also the one that DisableSelectedFollower dismisses below.
    PlayerController::ChosenUnit(knight);
    PlayerController::LevelUp_Player();
    world->Run(5);
    EXPECT_EQ(SummonerController::Mana(), 0);
    EXPECT_EQ(knight->Level(), 2);
    EXPECT_EQ(knight->CurrentHealth(), 120);
    EXPECT_FALSE(PlayerController::FollowersAreLevellingUp());

    knight->LevelUpStatic(3);
    knight->AddStat({BuffType::ForkAttack, 1, 0});
    // The mana was 0 before, so what is read next is the refund alone. It is based on the regular
    // prices: 10 for the summoning, 5 for level 2 although only 4 were paid, and 10 for level 3.
    PlayerController::DisableSelectedFollower();
    EXPECT_EQ(SummonerController::Mana(), 12) << "half of 10 + 5 + 10 is 12.5, which is rounded to the even number";

    EnemyBlow blowInFlight;
    blowInFlight.target = knight;
    // A spell effect hanging on the knight must be gone when the knight has left, or it would
    // reappear with the next life.
    Object::Create("Spell", knight->object)->Add<BaseSpellEffect>();
    while (knight->Enabled()) world->Frame();  // until the knight has left
    EXPECT_FALSE(knight->object->GetBelow<BaseSpellEffect>(Inactive::Include));
    // The knight has already left. Damage and an ailment that arrive this late must not be carried
    // over into its next life.
    knight->DecrementHealth(30);
    knight->SetStatusAilment(StatusAilment::Entangle, &knight->passiveSkillAilment);

    // The next life of the same object keeps nothing of this one, nor of the changes made after its end.
    SummonerController::Mana(100);
    // The same object is used again for the new knight. This is what makes leftovers possible, so
    // the checks below would mean little with a different object.
    ASSERT_EQ(SummonAndGetKnight(), knight);
    EXPECT_FALSE(blowInFlight.target) << "the attack was aimed at the last life";
    EXPECT_EQ(knight->Level(), 1);
    EXPECT_EQ(knight->CurrentHealth(), 100);
    EXPECT_EQ(knight->CurrentAilment(), StatusAilment::Normal);
    EXPECT_FALSE(knight->OnShootingProjectile.HasHandlers()) << "the fork attack of the last life must be gone";
}

TEST_F(UnitsTest, AUnitThatIsHitWhileItLeavesPlaysNoHurtClip) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    knight->hurtAnims = {"Raise Weapon"};  // the figure has no clip that is meant for this
    // The first hit comes before the knight is dismissed, and the second one while it leaves.
    for (const char* expectedClip : {"Raise Weapon", "Dismiss"}) {
        knight->DecrementHealth(1, /*attacker=*/nullptr, /*isRangeAttack=*/false, "Hit", /*isEffectOnGround=*/false);
        EXPECT_TRUE(knight->Sprite()->IsPlaying(expectedClip)) << expectedClip;
        world->Run(2);
        // Dismisses the knight at the end of the first pass. The next hit follows without a frame
        // in between, so the dismissal clip must start within this call and the hit must not
        // replace it.
        knight->DisableFollower();
    }
}

TEST_F(UnitsTest, PanicEndsWithTheAilmentThatCausedIt) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    Emotion shownEmotion = Emotion::None;
    // The handler writes to a local variable by reference. That variable is declared first and is
    // therefore destroyed after the subscription.
    const Subscription subscription =
        knight->onEmotion.Listen([&shownEmotion](Emotion emotion) { shownEmotion = emotion; });
    // This ailment lasts 0.05 seconds, or three frames, which is shorter than the delay before a
    // unit panics. The second one lasts a minute, so the panic must have started within the half
    // second that is waited.
    AilmentDetail entanglement{.ailmentType = StatusAilment::Entangle, .affectTime = 0.05f};
    knight->SetStatusAilment(StatusAilment::Entangle, &entanglement);
    world->Run(0.5f);
    EXPECT_EQ(shownEmotion, Emotion::None) << "the ailment ended before the panic could start";

    entanglement.affectTime = 60;
    knight->SetStatusAilment(StatusAilment::Entangle, &entanglement);
    world->Run(0.5f);
    EXPECT_EQ(shownEmotion, Emotion::Panic);
    // No frame runs between this call and the check, so disabling the unit must itself report the
    // end of the panic.
    knight->Enabled(false);
    EXPECT_EQ(shownEmotion, Emotion::None) << "otherwise the next life of this unit starts in panic";
}

TEST_F(UnitsTest, UnitsReachTheirPlacesAtALowFrameRate) {
    // Runs ten frames per second instead of 60.
    const auto runSlowly = [this](int tenthsOfASecond) {
        while (tenthsOfASecond-- > 0) world->Frame(0.1f);
    };
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    SummonerController* summoner = SummonerController::summoner;
    summoner->speed = 15;
    const float startX = summoner->object->Position().x;
    // At a speed of 15 the summoner can cover at most 75 units in these five seconds. Requiring
    // more than 60 leaves her less than one second of standing still.
    runSlowly(50);
    EXPECT_GT(summoner->object->Position().x - startX, 60)
        << "the summoner must not stop after each step to wait for the knight";

    PutWolfAt(30);
    runSlowly(30);
    for (const float x : {-30.0f, -20.0f, -10.0f, 10.0f}) {  // where the knight is sent, relative to the summoner
        // Puts the wolf back and refills its health before every order, so that the fight goes on
        // and each destination is tried under similar conditions.
        PutWolfAt(55);
        PlayerController::ChosenUnit(knight);
        PlayerController::ChosenToMoveTo(summoner->object->Position() + vec3(x, 0, 10));
        // Four seconds are enough to arrive. A step of 0.1 seconds is six times as long as usual,
        // so a unit can overshoot its destination and turn back again and again unless its arrival
        // is recognised.
        runSlowly(40);
        EXPECT_FALSE(knight->IsMovingAway())
            << "the knight walks to and fro around its destination, " << x << " units beside the summoner";
    }
}

TEST_F(UnitsTest, DelayedOrdersLeadToAFreePlaceAndEndWithTheFight) {
    const StatInfo stun{BuffType::Stun, 1, 0};
    const auto sendBehindSummoner = [](PlayerController* unit) {
        PlayerController::ChosenUnit(unit);
        PlayerController::ChosenToMoveTo(SummonerController::summoner->object->Position() + vec3(-20, 0, 10));
    };
    SmallBattle::SummonKnight(1);
    world->Run(3);
    PlayerController* knight = SummonAndGetKnight();
    // Two knights have joined, so the first and the last in the list are different units,
    // whichever slot they came from.
    PlayerController* otherKnight = PlayerController::enabledFollowers.List().back();
    PutWolfAt(30);
    world->Run(3);

    knight->AddStat(stun);
    sendBehindSummoner(knight);
    ASSERT_TRUE(knight->GetQueue()) << "a stunned unit must keep the order for later";
    // Both orders name the same place. The knight that can move takes it, so the stored order of
    // the stunned knight must later lead to another battle point.
    sendBehindSummoner(otherKnight);  // the other knight takes the place
    knight->RemoveStat(stun);
    // Looks every tenth of a second and stops at the first sign of movement, because a single look
    // after three seconds could come when the knight has already arrived.
    for (int tenth = 0; tenth < 30 && !knight->IsMovingAway(); ++tenth) world->Run(0.1f);
    EXPECT_TRUE(knight->IsMovingAway());
    EXPECT_NE(knight->CurBattlePoint(), otherKnight->CurBattlePoint());

    knight->AddStat(stun);
    sendBehindSummoner(knight);
    PutWolfAt(3000);  // the fight ends
    // Time for the units to notice that the fight is over while the knight is still stunned. The
    // stored order must be dropped then, not carried out when the stun ends.
    world->Run(6);
    knight->RemoveStat(stun);
    EXPECT_FALSE(knight->GetQueue()) << "otherwise the unit carries out the order in the next fight";
}

TEST_F(UnitsTest, DashClipIsPlayedExactlyWhileAUnitDashes) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    // Dashing at three times the walking speed lets the loop tell the two apart by distance alone:
    // a frame counts as fast above twice the walking speed, halfway between them.
    knight->dashSpeed = 3 * knight->speed;
    knight->meleeDashRadius = 28;
    PutWolfAt(44);
    int dashFrameCount = 0, walkFrameCount = 0;
    // Each pass raises one of the two counters, so the loop ends after exactly 200 frames.
    for (bool wasFast = false; dashFrameCount + walkFrameCount < 200;) {
        const vec3 positionBefore = knight->object->Position();
        world->Frame(FRAME_SECONDS);
        const float movedDistance = distance(positionBefore, knight->object->Position());
        const bool isFast = movedDistance > 2 * knight->speed * FRAME_SECONDS;
        if (isFast == wasFast) {  // when the speed has just changed, either clip is right
            EXPECT_EQ(knight->Sprite()->IsPlaying(DASH_CLIP), isFast)
                << "after " << dashFrameCount << " fast and " << walkFrameCount << " other frames";
        }
        wasFast = isFast;
        ++(isFast ? dashFrameCount : walkFrameCount);
    }
    // Without this check the test would also pass if the knight never dashed, since the clip and
    // the speed would then agree in every frame.
    EXPECT_GT(dashFrameCount, 2);
}

TEST_F(UnitsTest, EnemiesLookAtTheSummonerWhereverSheStands) {
    // The positions off the centre reveal a wolf that compares its place with 0 instead of with
    // the summoner. With her at -50 and the wolf 30 units further right, the wolf is at -20 and
    // must still look to the left.
    for (const float summonerX : {-50.0f, 0.0f, 50.0f}) {  // in the endless stage she stands at 0
        SummonerController::summoner->object->Position({summonerX, 0, 0});
        for (const float wolfOffset : {-30.0f, 30.0f}) {
            EnemyController* wolf = PutWolfAt(wolfOffset);
            ASSERT_TRUE(wolf);
            // The product below is positive in both correct cases: a wolf on the right has a
            // positive offset and a positive scale, and one on the left has a negative offset and
            // a negative scale.
            wolf->SetFacingScale(SummonerController::summoner->object->Position());
            // The pictures show figures that look to the left. A negative scale turns them to the right.
            EXPECT_GT(wolf->Sprite()->Scale().x * wolfOffset, 0)
                << "the summoner is at " << summonerX << ", the wolf " << wolfOffset << " units beside her";
        }
    }
}

TEST_F(UnitsTest, NoUnitWalksInPlaceWhileAnotherIsSummonedOrLevelsUp) {
    PlayerController* knight = SummonAndGetKnight();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(PutWolfAt(200));
    // Keeps the unit in a state in which it would walk. Returns for how many frames the unit stands because
    // another one is busy, or 0 if the unit plays its walk clip.
    const auto countStandingFrames = [this](PlayerController* unit, State state, bool (*isOtherUnitBusy)()) {
        unit->CanMove(true);
        unit->CurrentState(state);
        // Two frames for the unit to leave the clip it was playing, so that an old walk clip is
        // not counted against it.
        world->Frames(2);
        int frameCount = 0;
        for (; isOtherUnitBusy(); ++frameCount) {
            // The state is set again before each frame, since the unit may change it on its own
            // during the frame.
            unit->CurrentState(state);
            world->Frame();
            if (unit->Sprite()->IsPlaying("Battle Walk")) return 0;
        }
        // The result is also 0 if the other unit was not busy at all, so a check for more than 0
        // covers that case too.
        return frameCount;
    };
    // Holds the summoner in the battle for a million seconds, far longer than the test, so that
    // she does not walk on while the frames are counted.
    SummonerController::StayInBattle({.mode = PathPoint::StayInBattleCondition::Mode::ByTime, .stayTime = 1e6f});
    for (int frame = 0; frame < 600 && !SummonerController::IsEngaged(); ++frame) world->Frame();
    world->Run(2);

    SmallBattle::SummonKnight(1);
    EXPECT_GT(countStandingFrames(knight, State::Idle, &SummonerController::IsSummoning), 0);
    world->Run(3);

    PlayerController::ChosenUnit(knight);
    PlayerController::LevelUp_Player();
    PlayerController* otherKnight = PlayerController::enabledFollowers.List().back();
    ASSERT_NE(otherKnight, knight);
    EXPECT_GT(countStandingFrames(otherKnight, State::MoveToBattlePoint, &PlayerController::FollowersAreLevellingUp),
              0);
}

TEST_F(Healers, CannotKeepAFightGoingForever) {
    PlayerController* healer = SummonAndGetKnight();
    EnemyController* wolf = PutWolfAt(30);
    ASSERT_TRUE(healer && wolf);
    wolf->enemyDetail.mana = 5;  // the player gets mana for this wolf, but not for its helpers
    // Starts from 10 health each time and reports whether any was gained in eight seconds. These
    // seconds count towards the time without progress, so a call after a hit also uses up part of
    // the next wait.
    const auto canHeal = [&] {
        healer->CurrentHealth(10);  // of 100
        world->Run(8);
        return healer->CurrentHealth() > 10;
    };
    EXPECT_TRUE(canHeal());
    world->Run(90);
    EXPECT_FALSE(canHeal()) << "healing must stop, since the wolf has lost no health for a long time";

    // The helper is spawned from the wolf's own object and class. Its rewards are removed before
    // it joins the active enemies, which makes it one that the player gains nothing from.
    const auto helpers = Backup::SpawnEnemies(Backup::MakeEnemyGroup(*wolf->object, "backup", wolf->classType, 1));
    ASSERT_EQ(helpers.size(), 1u);
    Backup::RemoveRewards(helpers[0]);
    helpers[0]->AddToActiveEnemies();
    EXPECT_FALSE(canHeal()) << "healing must stay off, since the wolf could call helpers forever";

    DamageInfo healing;
    // Negative damage raises health if it is simply subtracted. The wolf at 50 and the healer,
    // still at 10 from the last attempt, must both keep their values.
    healing.damage = -5;
    wolf->enemyDetail.health = 50;
    wolf->ReduceHealth(healing);
    healer->ReduceHealth(healing);
    EXPECT_EQ(wolf->enemyDetail.health, 50) << "spells must not heal, either";
    EXPECT_EQ(healer->CurrentHealth(), 10);

    wolf->DecrementHealth(1, /*attacker=*/nullptr, /*isRangeAttack=*/true);
    EXPECT_TRUE(canHeal()) << "healing must work again once the wolf has been hurt";
    world->Run(90);
    helpers[0]->DecrementHealth(1, /*attacker=*/nullptr, /*isRangeAttack=*/true);
    EXPECT_FALSE(Stalemate::HasBegun()) << "hurting a helper must count as progress";
    // The refill undoes the earlier loss. The next blow only repeats what was gained before and
    // does not bring the fight closer to its end.
    helpers[0]->enemyDetail.health = 100;
    world->Run(91);
    helpers[0]->DecrementHealth(1, /*attacker=*/nullptr, /*isRangeAttack=*/true);
    EXPECT_TRUE(Stalemate::HasBegun()) << "hurting a helper must not count once its health has been refilled";
    // The wolf has 49 health left, so this kills it. From here on only the helper remains, and its
    // losses have to count as progress.
    wolf->DecrementHealth(999, /*attacker=*/nullptr, /*isRangeAttack=*/true);
    world->Run(90);
    helpers[0]->DecrementHealth(1, /*attacker=*/nullptr, /*isRangeAttack=*/true);
    EXPECT_FALSE(Stalemate::HasBegun()) << "hurting a helper must count again after the wolf's death";
}

/// Lets random events happen to the units. Afterwards, all units must walk with the summoner again or have left.
TEST_F(UnitsTest, NoSequenceOfEventsFreezesAUnit) {
    const StatInfo stun{BuffType::Stun, 1, 0};
    const vec3 behindSummoner = SummonerController::summoner->object->Position() + vec3(-20, 0, 10);
    // Each event has a name for the failure message and a function that receives a randomly picked
    // unit. Events may come in senseless orders, such as the end of a stun that never began.
    const std::pair<const char*, std::function<void(PlayerController*)>> events[] = {
        {"stunned", [&](PlayerController* unit) { unit->AddStat(stun); }},
        {"no longer stunned", [&](PlayerController* unit) { unit->RemoveStat(stun); }},
        {"sent away",
         [&](PlayerController* unit) {
             PlayerController::SetChosenToMoveUnit(unit);
             PlayerController::ChosenToMoveTo(behindSummoner);
         }},
        {"healed", [](PlayerController* unit) { unit->IncrementHealth(60); }},
        {"struck", [](PlayerController* unit) { unit->DecrementHealth(60); }},
        {"levelled up",
         [](PlayerController* unit) {
             PlayerController::ChosenUnit(unit);
             PlayerController::LevelUp_Player();
         }},
        {"deselected", [](PlayerController*) { PlayerController::ChosenUnit(nullptr); }},
        {"entangled",
         [](PlayerController* unit) { unit->SetStatusAilment(StatusAilment::Entangle, &unit->passiveSkillAilment); }},
        {"dismissed", [](PlayerController* unit) { unit->DisableFollower(); }},
    };
    // An enabled unit must be in the list of followers, walk with the summoner, stand in its
    // summon slot and no longer be levelling up. A unit that is not enabled has left and only
    // needs to be gone from the list.
    const auto hasReturnedOrLeft = [](const PlayerController* unit) {
        return unit->Enabled() ? PlayerController::enabledFollowers.Has(unit) && unit->IsWalkingWithSummoner() &&
                                     unit->life.inSummonSlot && !unit->life.isLevelUp
                               : !PlayerController::enabledFollowers.Has(unit);
    };
    for (int seed = 0; seed < 250; ++seed) {
        // The seed fixes what Chance draws, so a run can be repeated. The world is not set up anew
        // between seeds, however, so each run begins with the units that the previous one left
        // behind.
        Chance::Seed(seed);
        std::string history = "seed " + std::to_string(seed);  // and all events, for the message of a failure
        // Enough mana that neither summoning nor levelling up fails for lack of it.
        SummonerController::Mana(1000);
        // Odd seeds put the wolf within reach for a fight, and even ones keep it 3000 units away.
        const bool isFight = seed % 2 == 1;
        ASSERT_TRUE(PutWolfAt(isFight ? 30 : 3000));
        for (int i = 0; i < 12; ++i) {
            const int slotIndex = Chance::IntBelow(0, 2);
            if (!SummonerController::GetSummonSlots()[slotIndex]->isTaken) SmallBattle::SummonKnight(slotIndex);
            const auto units = PlayerController::EnabledPlayers();  // the summoner first
            const auto& [name, applyEvent] = events[Chance::IntBelow(0, static_cast<int>(std::size(events)))];
            // The upper bound of IntBelow is excluded. Starting at 1 skips the summoner, and the
            // check of the size skips the event while she is alone.
            if (units.size() > 1) applyEvent(units[Chance::IntBelow(1, static_cast<int>(units.size()))]);
            history += std::string(", ") + name;
            // Between 1 and 59 frames, so that the next event can strike in the middle of a clip,
            // a walk or a revival.
            world->Frames(Chance::IntBelow(1, 60));
        }

        // End the fight and all stuns, and give the units time to return.
        PutWolfAt(3000);
        PlayerController::ChosenUnit(nullptr);
        const auto& allFollowers = PlayerController::followers;
        // Stuns are counted: a unit that was stunned twice stays stunned after one removal. They
        // are removed one by one until the count is 0, for units that have left as well.
        for (PlayerController* unit : allFollowers.All())
            while (unit->life.stunCount > 0) unit->RemoveStat(stun);
        const auto haveAllReturnedOrLeft = [&] {
            for (const PlayerController* unit : allFollowers.All())
                if (!hasReturnedOrLeft(unit)) return false;
            return true;
        };
        // Stops early once all units are settled. The limit of 25 seconds leaves room for slow
        // cases, such as a ghost that needs six seconds to gain half of its health.
        for (int second = 0; second < 25 && !haveAllReturnedOrLeft(); ++second) world->Run(1);
        for (PlayerController* unit : allFollowers.All())
            ASSERT_TRUE(hasReturnedOrLeft(unit)) << history << ": " << unit->CurrentActivity();
    }
}

TEST_F(SmallBattle, UnitsIgnoreEnemiesThatTheyCannotAttack) {
    SummonKnight(0);
    world->Run(3);
    PlayerController* knight = PlayerController::enabledFollowers.First();
    ASSERT_TRUE(knight);
    const std::vector<EnemyController*> wolves = EnemyController::enabledEnemies.List();
    // Uses the plain battle fixture, which still has both wolves, because the choice between two
    // enemies is tested.
    ASSERT_EQ(wolves.size(), 2);
    EnemyController *strongWolf = wolves[0], *weakWolf = wolves[1];
    for (EnemyController* wolf : wolves) wolf->object->Position(knight->object->Position() + vec3(15, 0, 0));
    world->Run(5);
    ASSERT_EQ(EnemyController::activeEnemies.Count(), 2) << "both wolves must join the fight";

    // Stops the units so that they do not act on their own, and the loop below then gives both
    // wolves the same distance and no claimed places. From here on FindEnemy is called directly
    // without running the world, and health is what sets the wolves apart.
    StopAllCharacters();
    for (EnemyController* wolf : wolves) {
        wolf->ClearSurroundPoints();
        wolf->object->Position(knight->object->Position() + vec3(15, 0, 0));
    }
    strongWolf->enemyDetail.health = 1000;
    EXPECT_EQ(knight->FindEnemy(), strongWolf) << "warriors prefer the strongest enemy";

    // The only place from which the strong wolf can be attacked is taken.
    BattlePoint onlyPoint(vec3(7, 0, 3));
    // The place is held by the other wolf, so it is not free for the knight either.
    onlyPoint.occupier = weakWolf->object;
    strongWolf->life.surroundPoints = {&onlyPoint};
    EXPECT_EQ(knight->FindEnemy(), weakWolf) << "no place is free beside the strong wolf";

    // Rules out the strong wolf altogether. FindEnemy can then only return the weak one or
    // nothing, so the result shows whether the weak wolf counts as within reach of a ranged unit.
    strongWolf->ModIsUnitAttackAble(false);
    weakWolf->object->Position(SummonerController::summoner->object->Position() + vec3(45, 0, 0));
    knight->unitCategory = UnitCategory::Ranged;
    EXPECT_EQ(knight->FindEnemy(), weakWolf) << "the weak wolf is further away, but a ranged unit can hit it";
}

TEST(UpgradesTest, ChangesAValueAsItsValueTypeSays) {
    using Setting = LevelUp::UpgradeSetting;
    // Fills in both the single value and the range, so that the same setting works for either kind
    // of stat. A value of 10 gives the range from 10 to 11.
    const auto makeSetting = [](Setting::ValueType valueType, float value) {
        Setting setting;
        setting.valueType = valueType;
        setting.value = value;
        setting.values = {value, value + 1};  // used instead of `value` if the stat is a range
        return setting;
    };
    // A half is rounded to the even number.
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, makeSetting(Setting::ValueType::Multi, 2.5f)), 12);  // of 12.5
    // The two products together pin down the rounding: cutting off the fraction would give 13
    // here, and rounding halves up would turn the 12.5 above into 13.
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, makeSetting(Setting::ValueType::Multi, 2.7f)), 14);  // of 13.5
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, makeSetting(Setting::ValueType::Add, 3)), 8);
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, makeSetting(Setting::ValueType::None, 3)), 5);
    // Replacing ignores the old range of 1 to 2. The new one, 10 to 11, is multiplied by 2 at both
    // ends, which gives 20 to 22.
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(ValueRange{1, 2}, makeSetting(Setting::ValueType::Replace, 10),
                                                    /*multiplier=*/2),
              (ValueRange{20, 22}));
}
