#include "SmallBattle.h"
#include "battlefield/ElbowRoom.h"
#include "battlefield/Standstill.h"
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
constexpr float FRAME = 1.0f / 60;

class UnitsTest : public SmallBattle {
protected:
    using State = PlayerController::State;

    static constexpr const char* DASH = "Battle Walk Dash";

    void SetUp() override {
        loops.emplace_back(DASH);
        stage.sceneInfo.enemySpawns.front().multipleSpawns.front().amount = 1;
        SmallBattle::SetUp();
    }
    /// Puts a wolf with 1000 health at this distance in front of the summoner. Returns null if there is no wolf.
    static EnemyController* WolfAt(float distance) {
        EnemyController* wolf = EnemyController::enabledEnemies.First();
        if (!wolf) return nullptr;
        wolf->object->Position(SummonerController::summoner->object->Position() + vec3(distance, 0, 0));
        wolf->enemyDetail.health = 1000;
        return wolf;
    }
    PlayerController* Summon() {
        SmallBattle::Summon(0);
        world->Run(3);
        return PlayerController::enabledFollowers.First();
    }
};

/// Their knights heal themselves instead of attacking.
class Healers : public UnitsTest {
protected:
    Healers() {
        std::string knight = SMALL_BATTLE[1][1];
        knight.insert(knight.find("<UpgradeController>"),
                      R"(<ActiveSkill_Heal healTarget="Self" healPercentage="1"/>)");
        content.Write("Prefabs/Player/Knight.xml", knight);
    }
};

/// Their knights have health bars.
class HealthBars : public UnitsTest {
protected:
    HealthBars() {
        std::string knight = SMALL_BATTLE[1][1];
        knight.insert(knight.rfind("</Object>"), R"(<Object name="Health Bar - Player">
            <SliderController background="Back" foreground="Value"/>
            <Object name="Back"><Sprite/></Object><Object name="Value"><Sprite/></Object></Object>)");
        content.Write("Prefabs/Player/Knight.xml", knight);
    }
};

class Barricades : public UnitsTest {
protected:
    Barricades() {
        content.Write("Prefabs/Logs.xml", R"(<Object tag="Obstacle">
            <ObstacleController assetName="Logs" initialHealth="1000000" surroundMarks="P0" healthBarSlider="Bar"/>
            <Object name="Sprite"><AnimatedSprite collection="Figure" clip="Idle"/></Object>
            <Object name="Bar"><SliderController/></Object><Object name="P0"/></Object>)");
    }
};
}  // namespace

TEST_F(HealthBars, BlinkWhileHealthIsLow) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    const auto* bar = knight->object->Child("Health Bar - Player/Back")->Get<Sprite>();
    for (const int health : {30, 20, 30}) {
        knight->CurrentHealth(health);
        world->Run(0.4f);
        EXPECT_EQ(bar->Alpha() < 1, health == 20) << health;
    }
}

TEST_F(UnitsTest, AttackHitsInTheFrameSetForItsClip) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    EnemyController* wolf = WolfAt(30);
    ASSERT_TRUE(wolf);
    wolf->enemyDetail.modDefense = 0.25f;
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    ASSERT_TRUE(knight->Sprite()->IsPlaying("Attack"));
    int frames = 0;
    for (; frames < 120 && wolf->enemyDetail.health == 1000; ++frames) world->Frame();
    EXPECT_EQ(wolf->enemyDetail.health, 993) << "the wolf's defense keeps off a quarter of 10";
    EXPECT_NEAR(static_cast<float>(frames) * FRAME, 0.4f, 2 * FRAME);
    wolf->enemyDetail.modEvadeRate = 3;
    world->Run(5);
    EXPECT_EQ(wolf->enemyDetail.health, 993) << "the wolf evades";
}

TEST_F(UnitsTest, ACriticalAttackHasItsOwnSound) {
    Object::Create("Root")->Add<MainController>();
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(WolfAt(30));
    knight->characterDetail.modCriticalRate = 2;
    Sound::Open({});  // without content every sound name is accepted
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    EXPECT_TRUE(Sound::HasStarted("SFX_Knight_RangedCritical"));
}

TEST_F(UnitsTest, WalkClipIsPlayedFasterAtHigherSpeed) {
    const PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    const AnimatedSprite* figure = knight->Sprite();
    const float round = figure->ClipLength("Walk");
    for (const float speed : {10.0f, 15.0f, 30.0f}) {
        SummonerController::summoner->speed = speed;  // the knight keeps pace with her
        world->Run(5 * FRAME);
        const float before = figure->ClipTime();
        world->Frame();
        ASSERT_TRUE(figure->IsPlaying("Walk"));
        EXPECT_NEAR(std::fmod(figure->ClipTime() - before + round, round), speed / knight->speed * FRAME, 0.001f);
    }
}

TEST_F(UnitsTest, FightersInMeleeAreDrawnApart) {
    const PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    const EnemyController* wolf = WolfAt(30);
    for (int frame = 0; frame < 1200 && !wolf->IsBattling(); ++frame) world->Frame();
    for (int frame = 0; frame < 120; ++frame) {
        world->Frame();
        const vec3 aside = FigureSpacing::DrawOffset(knight->object);
        FigureSpacing::SpreadFigures();  // an extra step, which shows whether the knight is being moved
        const bool isMoved = FigureSpacing::DrawOffset(knight->object) != aside;
        EXPECT_FALSE(isMoved && knight->Sprite()->IsPlaying("Idle")) << "the knight must not slide while it plays Idle";
    }
    const vec3 apart = wolf->object->Position() - knight->object->Position();
    const vec3 seenApart = FigureSpacing::DrawnPosition(wolf->object) - FigureSpacing::DrawnPosition(knight->object);
    EXPECT_LT(std::abs(apart.x), 9);
    EXPECT_GT(std::abs(seenApart.x), 11);
    EXPECT_EQ(PlayerController::SelectPlayer(FigureSpacing::DrawnPosition(knight->object)), knight);
}

TEST_F(UnitsTest, AUnitThatIsInterruptedWhileSteppingAsideDoesNotFreeze) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(WolfAt(30));
    for (int frame = 0; frame < 1200 && !knight->Sprite()->IsPlaying("Attack"); ++frame) world->Frame();
    for (int frame = 0; frame < 120 && knight->CurrentMobility() != Character::Mobility::Idle; ++frame) world->Frame();
    knight->SetSteppingAside(true);
    ASSERT_EQ(knight->CurrentMobility(), Character::Mobility::SteppingAside);
    knight->Sprite()->PlayFromFrame("Summon", 8);
    for (int frame = 0; frame < 120 && knight->Sprite()->IsPlaying("Summon"); ++frame) world->Frame();
    world->Run(3 * FRAME);
    EXPECT_TRUE(knight->Sprite()->IsPlaying());
}

TEST_F(UnitsTest, APlaceOutsideTheRingAroundAUnitBelongsToItOnceItIsTaken) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    const EnemyController* wolf = WolfAt(30);
    for (int frame = 0; frame < 1200 && !(wolf->IsBattling() && knight->IsBattling()); ++frame) world->Frame();
    const auto ring = knight->SurroundPoints();
    ASSERT_FALSE(ring.empty());
    for (BattlePoint* place : ring) place->occupier = wolf->object;
    BattlePoint* further = knight->GetNearestSurroundPos(wolf->object->Position());
    ASSERT_TRUE(further);
    EXPECT_EQ(knight->SurroundPoints(), ring) << "GetNearestSurroundPos alone must not change the ring";
    knight->AddSurroundPoint(further);
    EXPECT_TRUE(knight->HasSurroundPoint(further));
}

TEST_F(Barricades, AUnitWhosePlaceIsTakenByAnotherFindsANewOne) {
    Templates::Load("Prefabs/Logs")->Copy();
    const vec3 summoner = SummonerController::summoner->object->Position();
    ObstacleSpawn record;
    record.name = record.assetName = "Logs";
    record.trigger = "Start";
    record.position = summoner + vec3(20, 0, 0);
    ObstacleController::Spawn(record);
    SummonerController::ActiveObstacle(ObstacleController::GetObstacle("Logs"));
    ASSERT_TRUE(WolfAt(35)) << "the wolf waits behind the logs";

    const PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    world->Run(5);
    ASSERT_TRUE(knight->IsBattling());
    BattlePoint* place = knight->CurBattlePoint();
    Object* other = Object::Create("Other");
    place->occupier = other;
    world->Run(3);
    EXPECT_EQ(place->occupier, other);
    EXPECT_NE(knight->CurBattlePoint(), place);
    EXPECT_TRUE(knight->IsBattling());
}

TEST_F(UnitsTest, FindsOtherUnitsAndFreePlaces) {
    PlayerController* first = Summon();
    ASSERT_TRUE(first);
    SmallBattle::Summon(1);
    world->Run(3);
    const std::vector<PlayerController*> others = first->GetFollowers(PlayerClassType::Knight);
    ASSERT_EQ(others.size(), 1u);
    EXPECT_FALSE(others[0]->FollowersAreEngaged());
    EnemyController* wolf = WolfAt(30);
    for (int frame = 0; frame < 1200 && !first->IsBattling(); ++frame) world->Frame();
    EXPECT_TRUE(others[0]->FollowersAreEngaged() && others[0]->ComradeIsAttacking(wolf));
    EXPECT_FALSE(others[0]->ComradeIsAttacking(wolf, AttackType::Range));
    wolf->object->Position(first->object->Position() + vec3(5, 0, 0));
    EXPECT_EQ(first->GetEnemyInRange({wolf}), wolf);

    first->AddToChosenToMoveQueues(GameController::GetBattlePoint(0));
    const auto orders = PlayerController::chosenToMoveQueues();
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_TRUE(orders[0].player == first && orders[0].moveToPoint == GameController::GetBattlePoint(0));

    const vec3 here = SummonerController::summoner->object->Position();
    const GameController::Points places = GameController::GetInRangeBattlePoints(here, 20);
    BattlePoint* nearest = GameController::GetNearestBattlePoint(here, here, 20);
    ASSERT_TRUE(nearest);
    EXPECT_EQ(nearest, GameController::GetNearestBattlePoint(here, places));
    EXPECT_NE(nearest, GameController::GetNearestBattlePoint(here, here, 20, nearest->globalPos, 1));
    EXPECT_EQ(std::ranges::count(places, GameController::GetRandomBattlePoint(here, here, 20)), 1);
    EXPECT_EQ(GameController::GetSurroundBattlePoints_HexRad2(GameController::GetBattlePoint(0)).size(), 18u);
}

TEST_F(UnitsTest, ADefeatedUnitBecomesAGhostAndThenRevives) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    // A stun that ends during the death clip must not make the unit stand up.
    const StatInfo stun{BuffType::Stun, 1, 0};
    knight->AddStat(stun);
    knight->CurrentHealth(0);
    world->Frames(3);
    knight->RemoveStat(stun);
    world->Run(1.5f);
    EXPECT_TRUE(knight->IsGhost());
    EXPECT_TRUE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::enabledFollowers.Has(knight));

    // The ghost gains a quarter of its health every three seconds and revives at half.
    world->Run(7.5f);
    EXPECT_FALSE(knight->IsDead());
    EXPECT_TRUE(PlayerController::enabledFollowers.Has(knight));
    EXPECT_FALSE(PlayerController::ghostFollowers.Has(knight));
    EXPECT_EQ(knight->CurrentState(), State::WalkWithSummoner);
}

TEST_F(UnitsTest, AGhostThatWasDismissedDoesNotRevive) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    knight->CurrentHealth(0);
    world->Run(2);
    ASSERT_TRUE(knight->IsGhost());
    knight->DisableFollower();
    world->Run(0.2f);
    knight->Revive(false);
    world->Run(2);
    EXPECT_FALSE(knight->Enabled());
    EXPECT_TRUE(PlayerController::enabledFollowers.Empty());
}

TEST_F(UnitsTest, LevelUpCostsManaAndDismissalReturnsHalf) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    EXPECT_EQ(SummonerController::Mana(), 90);
    knight->life.levelUpCostMultiplier = 0.8f;
    SummonerController::Mana(3);
    EXPECT_FALSE(knight->CanUpgrade());
    SummonerController::Mana(4);
    EXPECT_TRUE(knight->CanUpgrade());
    PlayerController::ChosenUnit(knight);
    PlayerController::LevelUp_Player();
    world->Run(5);
    EXPECT_EQ(SummonerController::Mana(), 0);
    EXPECT_EQ(knight->Level(), 2);
    EXPECT_EQ(knight->CurrentHealth(), 120);
    EXPECT_FALSE(PlayerController::FollowersAreLevellingUp());

    knight->LevelUpStatic(3);
    knight->AddStat({BuffType::ForkAttack, 1, 0});
    PlayerController::DisableSelectedFollower();  // half of 10 + 5 + 10 is 12.5, which is rounded to the even number
    EXPECT_EQ(SummonerController::Mana(), 12);
    EnemyBlow onItsWay;
    onItsWay.target = knight;
    Object::Create("Spell", knight->object)->Add<BaseSpellEffect>();
    while (knight->Enabled()) world->Frame();
    EXPECT_FALSE(knight->object->GetBelow<BaseSpellEffect>(Inactive::Include));
    knight->DecrementHealth(30);
    knight->SetStatusAilment(StatusAilment::Entangle, &knight->passiveSkillAilment);
    // The next life of the same object keeps nothing of this one, nor of the changes made after its end.
    SummonerController::Mana(100);
    ASSERT_EQ(Summon(), knight);
    EXPECT_FALSE(onItsWay.target);
    EXPECT_EQ(knight->Level(), 1);
    EXPECT_EQ(knight->CurrentHealth(), 100);
    EXPECT_EQ(knight->CurrentAilment(), StatusAilment::Normal);
    EXPECT_FALSE(knight->OnShootingProjectile.HasHandlers()) << "the fork attack of the last life must be gone";
}

TEST_F(UnitsTest, AUnitThatIsHitWhileItLeavesPlaysNoHurtClip) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    knight->hurtAnims = {"Raise Weapon"};
    for (const char* clip : {"Raise Weapon", "Dismiss"}) {
        knight->DecrementHealth(1, nullptr, false, "Hit", false);
        EXPECT_TRUE(knight->Sprite()->IsPlaying(clip));
        world->Run(2);
        knight->DisableFollower();
    }
}

TEST_F(UnitsTest, PanicEndsWithTheAilmentThatCausedIt) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    Emotion felt = Emotion::None;
    const Subscription face = knight->onEmotion.Listen([&felt](Emotion emotion) { felt = emotion; });
    AilmentDetail grip{.ailmentType = StatusAilment::Entangle, .affectTime = 0.05f};
    knight->SetStatusAilment(StatusAilment::Entangle, &grip);
    world->Run(0.5f);
    EXPECT_EQ(felt, Emotion::None) << "the ailment ended before the panic started";
    grip.affectTime = 60;
    knight->SetStatusAilment(StatusAilment::Entangle, &grip);
    world->Run(0.5f);
    EXPECT_EQ(felt, Emotion::Panic);
    knight->Enabled(false);
    EXPECT_EQ(felt, Emotion::None) << "the next life of this unit would start in panic";
}

TEST_F(UnitsTest, UnitsReachTheirPlacesAtALowFrameRate) {
    const auto run = [this](int tenths) {
        while (tenths-- > 0) world->Frame(0.1f);
    };
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    SummonerController* summoner = SummonerController::summoner;
    summoner->speed = 15;
    const float from = summoner->object->Position().x;
    run(50);
    EXPECT_GT(summoner->object->Position().x - from, 60) << "the summoner stops after each step to wait for the knight";

    WolfAt(30);
    run(30);
    for (const float x : {-30.0f, -20.0f, -10.0f, 10.0f}) {
        WolfAt(55);
        PlayerController::ChosenUnit(knight);
        PlayerController::ChosenToMoveTo(summoner->object->Position() + vec3(x, 0, 10));
        run(40);
        EXPECT_FALSE(knight->IsMovingAway()) << "the knight oscillates around its target at " << x;
    }
}

TEST_F(UnitsTest, DelayedOrdersLeadToAFreePlaceAndEndWithTheFight) {
    const StatInfo stun{BuffType::Stun, 1, 0};
    const auto sendBehindHer = [](PlayerController* unit) {
        PlayerController::ChosenUnit(unit);
        PlayerController::ChosenToMoveTo(SummonerController::summoner->object->Position() + vec3(-20, 0, 10));
    };
    SmallBattle::Summon(1);
    world->Run(3);
    PlayerController* knight = Summon();
    PlayerController* quicker = PlayerController::enabledFollowers.List().back();
    WolfAt(30);
    world->Run(3);
    knight->AddStat(stun);
    sendBehindHer(knight);
    ASSERT_TRUE(knight->GetQueue());
    sendBehindHer(quicker);
    knight->RemoveStat(stun);
    for (int tenths = 0; tenths < 30 && !knight->IsMovingAway(); ++tenths) world->Run(0.1f);
    EXPECT_TRUE(knight->IsMovingAway());
    EXPECT_NE(knight->CurBattlePoint(), quicker->CurBattlePoint());

    knight->AddStat(stun);
    sendBehindHer(knight);
    WolfAt(3000);
    world->Run(6);
    knight->RemoveStat(stun);
    EXPECT_FALSE(knight->GetQueue()) << "the unit would carry out the order in the next fight";
}

TEST_F(UnitsTest, DashClipIsPlayedExactlyWhileAUnitDashes) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    knight->dashSpeed = 3 * knight->speed;
    knight->meleeDashRadius = 28;
    WolfAt(44);
    int dashed = 0, walked = 0;
    for (bool wasFast = false; dashed + walked < 200;) {
        const vec3 from = knight->object->Position();
        world->Frame(FRAME);
        const float way = distance(from, knight->object->Position());
        const bool isFast = way > 2 * knight->speed * FRAME;
        if (isFast == wasFast) {
            EXPECT_EQ(knight->Sprite()->IsPlaying(DASH), isFast) << dashed << " " << walked;
        }
        wasFast = isFast;
        ++(isFast ? dashed : walked);
    }
    EXPECT_GT(dashed, 2);
}

TEST_F(UnitsTest, EnemiesLookAtTheSummonerWhereverSheStands) {
    for (const float place : {-50.0f, 0.0f, 50.0f}) {  // 0 is the middle of the endless stage
        SummonerController::summoner->object->Position({place, 0, 0});
        for (const float way : {-30.0f, 30.0f}) {
            EnemyController* wolf = WolfAt(way);
            ASSERT_TRUE(wolf);
            wolf->SetFacingScale(SummonerController::summoner->object->Position());
            EXPECT_GT(wolf->Sprite()->Scale().x * way, 0) << place;  // figures are drawn facing left
        }
    }
}

TEST_F(UnitsTest, NoUnitWalksInPlaceWhileAnotherIsSummonedOrLevelsUp) {
    PlayerController* knight = Summon();
    ASSERT_TRUE(knight);
    ASSERT_TRUE(WolfAt(200));
    const auto standsWhile = [this](PlayerController* unit, State state, bool (*lasts)()) {
        unit->CanMove(true);
        unit->CurrentState(state);
        world->Frames(2);
        int frames = 0;
        for (; lasts(); ++frames) {
            unit->CurrentState(state);
            world->Frame();
            if (unit->Sprite()->IsPlaying("Battle Walk")) return 0;
        }
        return frames;
    };
    SummonerController::StayInBattle({.mode = PathPoint::StayInBattleCondition::Mode::ByTime, .stayTime = 1e6f});
    for (int frame = 0; frame < 600 && !SummonerController::IsEngaged(); ++frame) world->Frame();
    world->Run(2);
    SmallBattle::Summon(1);
    EXPECT_GT(standsWhile(knight, State::Idle, &SummonerController::IsSummoning), 0);
    world->Run(3);
    PlayerController::ChosenUnit(knight);
    PlayerController::LevelUp_Player();
    PlayerController* other = PlayerController::enabledFollowers.List().back();
    ASSERT_NE(other, knight);
    EXPECT_GT(standsWhile(other, State::MoveToBattlePoint, &PlayerController::FollowersAreLevellingUp), 0);
}

TEST_F(Healers, CannotKeepAFightGoingForever) {
    PlayerController* healer = Summon();
    EnemyController* wolf = WolfAt(30);
    ASSERT_TRUE(healer && wolf);
    wolf->enemyDetail.mana = 5;
    const auto heals = [&] {
        healer->CurrentHealth(10);
        world->Run(8);
        return healer->CurrentHealth() > 10;
    };
    EXPECT_TRUE(heals());
    world->Run(90);
    EXPECT_FALSE(heals()) << "healing must stop, since the wolf has lost no health for a long time";
    const auto helpers = Backup::SpawnEnemies(Backup::MakeEnemyGroup(*wolf->object, "backup", wolf->classType, 1));
    ASSERT_EQ(helpers.size(), 1u);
    Backup::RemoveRewards(helpers[0]);
    helpers[0]->AddToActiveEnemies();
    EXPECT_FALSE(heals()) << "healing must stay off, since the wolf could call helpers forever";
    DamageInfo cure;
    cure.damage = -5;
    wolf->enemyDetail.health = 50;
    wolf->ReduceHealth(cure);
    healer->ReduceHealth(cure);
    EXPECT_EQ(wolf->enemyDetail.health, 50) << "spells must not heal, either";
    EXPECT_EQ(healer->CurrentHealth(), 10);
    wolf->DecrementHealth(1, nullptr, true);
    EXPECT_TRUE(heals()) << "healing must work again once the wolf has been hurt";
    world->Run(90);
    helpers[0]->DecrementHealth(1, nullptr, true);
    EXPECT_FALSE(Stalemate::HasBegun()) << "hurting a helper counts as progress";
    helpers[0]->enemyDetail.health = 100;
    world->Run(91);
    helpers[0]->DecrementHealth(1, nullptr, true);
    EXPECT_TRUE(Stalemate::HasBegun()) << "hurting a helper does not count once its health has been refilled";
    wolf->DecrementHealth(999, nullptr, true);
    world->Run(90);
    helpers[0]->DecrementHealth(1, nullptr, true);
    EXPECT_FALSE(Stalemate::HasBegun()) << "the wolf that could call more helpers is dead";
}

TEST_F(UnitsTest, NoSequenceOfEventsFreezesAUnit) {
    const StatInfo stun{BuffType::Stun, 1, 0};
    const vec3 behindHer = SummonerController::summoner->object->Position() + vec3(-20, 0, 10);
    const std::pair<const char*, std::function<void(PlayerController*)>> events[] = {
        {"stunned", [&](PlayerController* unit) { unit->AddStat(stun); }},
        {"roused", [&](PlayerController* unit) { unit->RemoveStat(stun); }},
        {"moved",
         [&](PlayerController* unit) {
             PlayerController::SetChosenToMoveUnit(unit);
             PlayerController::ChosenToMoveTo(behindHer);
         }},
        {"healed", [](PlayerController* unit) { unit->IncrementHealth(60); }},
        {"struck", [](PlayerController* unit) { unit->DecrementHealth(60); }},
        {"levelled",
         [](PlayerController* unit) {
             PlayerController::ChosenUnit(unit);
             PlayerController::LevelUp_Player();
         }},
        {"let go", [](PlayerController*) { PlayerController::ChosenUnit(nullptr); }},
        {"held",
         [](PlayerController* unit) { unit->SetStatusAilment(StatusAilment::Entangle, &unit->passiveSkillAilment); }},
        {"dismissed", [](PlayerController* unit) { unit->DisableFollower(); }},
    };
    const auto isHome = [](const PlayerController* unit) {
        return unit->Enabled() ? PlayerController::enabledFollowers.Has(unit) && unit->IsWalkingWithSummoner() &&
                                     unit->life.inSummonSlot && !unit->life.isLevelUp
                               : !PlayerController::enabledFollowers.Has(unit);
    };
    for (int seed = 0; seed < 250; ++seed) {
        Chance::Seed(seed);
        std::string story = std::to_string(seed);
        SummonerController::Mana(1000);
        ASSERT_TRUE(WolfAt(seed % 2 ? 30 : 3000));
        for (int i = 0; i < 12; ++i) {
            const int slot = Chance::IntBelow(0, 2);
            if (!SummonerController::GetSummonSlots()[slot]->isTaken) SmallBattle::Summon(slot);
            const auto units = PlayerController::EnabledPlayers();
            const auto& [name, happens] = events[Chance::IntBelow(0, static_cast<int>(std::size(events)))];
            if (units.size() > 1) happens(units[Chance::IntBelow(1, static_cast<int>(units.size()))]);
            story += std::string(", ") + name;
            world->Frames(Chance::IntBelow(1, 60));
        }
        // Without further events all units return to the summoner, or have left.
        WolfAt(3000);
        PlayerController::ChosenUnit(nullptr);
        for (PlayerController* unit : PlayerController::followers.All())
            while (unit->life.stunCount > 0) unit->RemoveStat(stun);
        const auto& all = PlayerController::followers;
        const auto areHome = [&] {
            for (const PlayerController* unit : all.All())
                if (!isHome(unit)) return false;
            return true;
        };
        for (int second = 0; second < 25 && !areHome(); ++second) world->Run(1);
        for (PlayerController* unit : all.All()) ASSERT_TRUE(isHome(unit)) << story << ": " << unit->CurrentActivity();
    }
}

TEST_F(SmallBattle, UnitsIgnoreEnemiesThatTheyCannotAttack) {
    Summon(0);
    world->Run(3);
    PlayerController* knight = PlayerController::enabledFollowers.First();
    ASSERT_TRUE(knight);
    const std::vector<EnemyController*> wolves = EnemyController::enabledEnemies.List();
    ASSERT_EQ(wolves.size(), 2);
    for (EnemyController* wolf : wolves) wolf->object->Position(knight->object->Position() + vec3(15, 0, 0));
    world->Run(5);
    ASSERT_EQ(EnemyController::activeEnemies.Count(), 2);

    Freeze();
    for (EnemyController* wolf : wolves) {
        wolf->ClearSurroundPoints();
        wolf->object->Position(knight->object->Position() + vec3(15, 0, 0));
    }
    wolves[0]->enemyDetail.health = 1000;
    EXPECT_EQ(knight->FindEnemy(), wolves[0]) << "the strongest enemy";
    BattlePoint onlyPlace(vec3(7, 0, 3));
    onlyPlace.occupier = wolves[1]->object;
    wolves[0]->life.surroundPoints = {&onlyPlace};
    EXPECT_EQ(knight->FindEnemy(), wolves[1]) << "the strongest enemy with a free place beside it";

    wolves[0]->ModIsUnitAttackAble(false);
    wolves[1]->object->Position(SummonerController::summoner->object->Position() + vec3(45, 0, 0));
    knight->unitCategory = UnitCategory::Ranged;
    EXPECT_EQ(knight->FindEnemy(), wolves[1]) << "the other one is further away, but a ranged unit can hit it";
}

TEST(UpgradesTest, ChangesAValueAsItsValueTypeSays) {
    using Setting = LevelUp::UpgradeSetting;
    const auto make = [](Setting::ValueType way, float value) {
        Setting setting;
        setting.valueType = way;
        setting.value = value;
        setting.values = {value, value + 1};
        return setting;
    };
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, make(Setting::ValueType::Multi, 2.5f)), 12);  // 12.5
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, make(Setting::ValueType::Multi, 2.7f)), 14);  // 13.5
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, make(Setting::ValueType::Add, 3)), 8);
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(5, make(Setting::ValueType::None, 3)), 5);
    EXPECT_EQ(UpgradeController::UpgradeChangeValue(ValueRange{1, 2}, make(Setting::ValueType::Replace, 10), 2),
              (ValueRange{20, 22}));
}
