#include "Fight.h"
#include "Figure.h"

#include "battlefield/AimController.h"
#include "battlefield/TapHereIndicator.h"
#include "enemies/Farewell.h"
#include "engine/data/ClassTable.h"
#include "engine/scene/Scene.h"
#include "engine/sound/Sound.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "spells/BossPhaseController.h"
#include "spells/SpellsIdManager.h"
#include "spells/VectorScaleTween.h"

// The game's own bosses and the spells on their staffs.

namespace {
constexpr float LONGEST_TRICK = 90, LONGEST_BUFF = 8, SIGNS_STAY = 11, LONGEST_FAREWELL = 11;

class Bosses : public Fight {
protected:
    Friend* knight = nullptr;
    EnemyController* boss = nullptr;

    void SetUp() override {
        content.Borrow(CONTENT, {"Collections", "Prefabs", "Skills", "Sounds", "UI"});
        Fight::SetUp();
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        knight = Make<Friend>("Player");
        PlayerController::enabledFollowers.Add(knight);
        world->Frame();
        knight->object->Position({16, 0, 0});
    }

    /// Spawns a boss that casts only what the test tells him to, and places him beside the knight.
    void Call(const std::string& name) {
        const EnemyClassType kind = Templates::Load("Prefabs/Enemy/" + name)->Get<EnemyController>()->classType;
        if (EnemyController::GetAvailableEnemies(kind, 1).empty()) Pool(("Enemy/" + name).c_str(), 1);
        EnemySpawn spawn = Group(Mode::Blockage);
        spawn.multipleSpawns = {{kind, 1}};
        boss = Spawn(spawn).front();
        boss->object->Position({24, 0, 0});
        boss->object->Get<BossPhaseController>()->Enabled(false);
        for (const Ref<BaseSpellBook>& book : boss->Staff()->SpellBooks()) book->isCoolDowning = true;
    }
    void Cast(BaseSpellBook& book) const {
        book.isCoolDowning = false;
        CastSpellInfo info;
        info.caster = boss->object;
        info.target = knight->object;
        info.animator = boss->Sprite();
        boss->SetFacingScale(knight->object->Position());
        boss->Start(boss->DoNewSkill({&book}, info));
    }
    bool EndsWithin(float seconds) {
        for (const float last = Time::Now() + seconds; boss->IsCastingSpell() && Time::Now() < last;) world->Frame();
        return !boss->IsCastingSpell();
    }
    std::string Bound() const {
        std::string bound;
        if (!boss->ModIsUnitAttackAble()) bound += "nobody can strike him ";
        if (boss->life.immortal) bound += "he cannot fall ";
        if (!boss->IsBoss()) bound += "he is no boss ";
        return bound;
    }
};

struct Trick {
    const char *boss, *book;
    const char* knight;  // what the knight's diary must contain
};
const Trick TRICKS[] = {
    {"Stinger", "stinger_dig", "hit"},
    {"Stinger", "stinger_sting", "hit"},
    {"Bandit Chief Normal", "chief_slam", "hit"},
    {"Bandit Chief Normal", "chief_bombs", "hit"},
    {"Bandit Chief Normal", "chief_charge", "Stun hit"},
    {"Bandit Chief Normal", "chief_hat", "Accuracy "},
    {"Morguk Chief Hard", "morguk_roar", "AttackDamagePercent "},
    {"Morguk Chief Hard", "morguk_whirl", "hit"},
    {"Morguk Chief Hard", "morguk_hunt", "hit"},
    {"Morguk Chief Hard", "morguk_leap", "Stun hit"},
    {"Elder Troll", "elder_four_stones", "hit"},
    {"Troll Warlord Normal", "warlord_first_word", "Stun hit"},
    {"Troll Warlord Normal", "warlord_slash", "hit"},
    {"Troll Warlord Normal", "warlord_spears", "hit"},
    {"Troll Warlord Normal", "warlord_charge", "Stun hit"},
    {"Troll Warlord Normal", "warlord_totem", ""},
    {"Troll Warlord Normal", "warlord_drum", "Accuracy Stun hit"},
    {"General Novak", "novak_key", "hit"},
    {"General Novak", "novak_slam", "Stun hit"},
    {"General Novak", "novak_door", "Accuracy Stun hit"},
    {"General Worzul", "worzul_bombs", "hit"},
    {"General Worzul", "worzul_fire", "hit"},
    {"General Worzul", "worzul_globe", "Accuracy MovementSpeedPercent hit"},
    {"General Worzul", "worzul_pies", "hit"},
    {"General Worzul", "worzul_lid", "hit"},
    {"Ringmaster", "ringmaster_form", ""},
    {"Ringmaster", "ringmaster_whip", "hit"},
    {"Ringmaster", "ringmaster_three", ""},
    {"Ringmaster", "ringmaster_holes", ""},
    {"Ringmaster", "ringmaster_hat", "Accuracy "},
};
}  // namespace

TEST_F(Bosses, EverySpellWarnsForASecondBeforeItHitsAndComesToItsEnd) {
    for (const float side : {-8.0f, 8.0f})
        for (const Trick& trick : TRICKS) {
            SCOPED_TRACE(fmt::format("{} to the {}", trick.book, side < 0 ? "left" : "right"));
            Chance::Seed(1);
            Call(trick.boss);
            world->Frame();
            knight->object->Position(boss->object->Position() + vec3(side, 0, 0));
            BaseSpellBook* book = boss->Staff()->GetSpell(trick.book);
            ASSERT_TRUE(book);
            Cast(*book);
            const float begun = Time::Now();
            while (boss->IsCastingSpell() && !knight->diary.IsHit() && Time::Now() < begun + LONGEST_TRICK)
                world->Frame();
            EXPECT_TRUE(!knight->diary.IsHit() || Time::Now() >= begun + 1) << Time::Now() - begun;
            EXPECT_TRUE(EndsWithin(LONGEST_TRICK));
            EXPECT_EQ(Bound(), "");
            world->Run(LONGEST_BUFF);
            EXPECT_EQ(knight->diary.Kinds(), trick.knight);
            knight->diary = {};
            boss->Enabled(false);
        }
}

TEST_F(Bosses, StopTheirWarningSoundWhenTheyHitOrDie) {
    for (const Trick& trick : TRICKS)
        for (const bool falls : {false, true}) {
            SCOPED_TRACE(trick.book);
            Call(trick.boss);
            BaseSpellBook& book = *boss->Staff()->GetSpell(trick.book);
            const std::string cue = ClassTable::MemberAsText(book, "channelingSound").value_or("");
            if (!cue.empty()) {
                Cast(book);
                world->Run(0.5f);
                EXPECT_TRUE(Sound::IsPlaying(cue));
                boss->ModIsUnitAttackAble(true);
                if (falls) boss->DecrementHealth(99999, nullptr, false, "");
                while (!falls && boss->IsCastingSpell() && !knight->diary.IsHit()) world->Frame();
                EXPECT_FALSE(Sound::IsPlaying(cue)) << falls;
            }
            boss->object->Destroy();
            world->Run(0.1f);
            boss = nullptr;
            knight->diary = {};
        }
}

namespace {
const StatInfo STUN{.affectedStat = BuffType::Stun};

/// An event that can interrupt a spell, and how that event is undone a moment later.
struct Interruption {
    const char* name;
    void (*happens)(EnemyController& boss);
    void (*ends)(EnemyController& boss) = [](EnemyController&) {};
};
const Interruption INTERRUPTIONS[] = {
    {"his disguise is torn off", [](EnemyController& boss) { boss.RevealDisguisedEnemy(); }},
    {"he falls", [](EnemyController& boss) { boss.DecrementHealth(99999, nullptr, false, ""); }},
    {"the battle is left", [](EnemyController& boss) { boss.Enabled(false); }},
    {"he is stunned", [](EnemyController& boss) { boss.AddStat(STUN); },
     [](EnemyController& boss) { boss.RemoveStat(STUN); }},
    {"the Summoner falls", [](EnemyController&) { SummonerController::summoner->IsDead(true); },
     [](EnemyController&) { SummonerController::summoner->IsDead(false); }},
};
constexpr float MOMENTS[] = {0.3f, 2.1f, 5.7f};
}  // namespace

TEST_F(Bosses, CanBeAttackedAndFightOnAfterAnInterruptedSpell) {
    PlayerController::enabledFollowers.Remove(knight);
    for (const Trick& trick : TRICKS) {
        SCOPED_TRACE(trick.book);
        for (const Interruption& interruption : INTERRUPTIONS)
            for (const float moment : MOMENTS) {
                Chance::Seed(static_cast<int>(moment));
                if (!boss || !boss->Enabled()) Call(trick.boss);
                Cast(*boss->Staff()->GetSpell(trick.book));
                world->Run(moment);
                interruption.happens(*boss);
                world->Run(0.1f);
                interruption.ends(*boss);
                // A boss who is below ground cannot be defeated.
                EXPECT_EQ(boss->IsCastingSpell() ? "" : Bound(), "") << interruption.name << " after " << moment;
            }
        // A restart of the battle destroys him with the whole stage.
        if (!boss->Enabled()) Call(trick.boss);
        Cast(*boss->Staff()->GetSpell(trick.book));
        world->Run(MOMENTS[1]);
        boss->object->Destroy();
        world->Run(SIGNS_STAY);
        EXPECT_EQ(Scene::All<VectorScaleTween>().size() + Scene::All<AimController>().size() +
                      Scene::All<TapHereIndicator>().size() + Scene::All<BaseSpell>().size(),
                  0u);
        Call(trick.boss);
        boss->attackType = AttackType::Melee;  // ranged enemies need battle points, which this test does not have
        EXPECT_TRUE(IsStruckWithin(20));
        boss->Enabled(false);
        knight->diary = {};
    }
}

TEST_F(Bosses, ShowADangerSignAboveUnitsThatWillBeHit) {
    Call("Stinger");
    const Ref<VectorScaleTween> ring = VectorScaleTween::DrawRing(boss, {40, 0, 0}, 10);
    const auto signOver = [&](vec3 place) {
        knight->object->Position(place);
        world->Frame();
        return Scene::Find("Danger Sign") != nullptr;
    };
    EXPECT_FALSE(signOver({29, 0, 0}));
    EXPECT_TRUE(signOver({31, 0, 0}));
    EXPECT_FALSE(signOver({40, 0, 8}));  // a ring is drawn as an ellipse, less deep than wide
    EXPECT_TRUE(signOver({40, 0, 6}));
    ring->object->Destroy();
    world->Frame();
    EXPECT_FALSE(signOver({40, 0, 0}));
}

TEST_F(Bosses, ARingDisappearsEvenIfItShrinksBeforeItHasGrown) {
    Call("Stinger");
    const Ref<VectorScaleTween> ring = VectorScaleTween::DrawRing(boss, {40, 0, 0}, VectorScaleTween::INVISIBLE_RADIUS);
    ring->TweenRadius(10, 0.3f);
    world->Run(0.1f);
    ring->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, 0.3f);
    world->Run(0.4f);
    EXPECT_FALSE(ring);
}

// Between two tunnels the Stinger rests above the ground.
TEST_F(Bosses, CanBeDefeatedWheneverTheyCanBeAttacked) {
    Call("Stinger");
    boss->enemyDetail.health = 400;
    Cast(*boss->Staff()->GetSpell("stinger_dig"));
    float bearsAll = 0;
    for (; boss->IsCastingSpell(); world->Frame()) {
        const bool isDiggingIn = boss->Sprite()->IsPlaying("Dig In");
        if (boss->life.immortal && boss->IsAttackable() && !isDiggingIn) bearsAll += Time::Delta();
    }
    EXPECT_LT(bearsAll, 0.1f);
}

TEST_F(Bosses, GiveUpTheirBattlePointWhenTheyDigIn) {
    Call("Stinger");
    BattlePoint place;
    boss->CurBattlePoint(&place);
    Cast(*boss->Staff()->GetSpell("stinger_dig"));
    while (boss->IsCastingSpell() && !boss->Sprite()->IsPlaying("Dig Out")) world->Frame();
    EXPECT_TRUE(boss->IsCastingSpell());
    EXPECT_FALSE(boss->CurBattlePoint());
}

TEST_F(Bosses, CircleTheSummonerAtHerPresentPosition) {
    Call("General Worzul Normal");
    for (const float x : {0.0f, 300.0f}) {
        SummonerController::summoner->object->Position({x, 0, 0});
        Cast(*boss->Staff()->GetSpell("worzul_fire"));
        EXPECT_TRUE(EndsWithin(LONGEST_TRICK));
        EXPECT_NEAR(distance(boss->object->Position(), vec3(x, 0, 0)), 36, 0.1f);
    }
}

TEST_F(Bosses, ChargeAtTheUnitFarthestAway) {
    Friend* archer = Make<Friend>("Player");
    PlayerController::enabledFollowers.Add(archer);
    archer->object->Position({-16, 0, 0});
    Call("Bandit Chief");
    knight->object->Position({28, 0, 2});  // behind the boss
    Cast(*boss->Staff()->GetSpell("chief_charge"));
    EXPECT_TRUE(EndsWithin(LONGEST_TRICK));
    EXPECT_TRUE(archer->diary.IsHit());
}

TEST_F(Bosses, CountTheirTriggersFromTheStartInEachLife) {
    for (int life = 0; life < 2; ++life) {
        Call("Bandit Chief");
        boss->AssignedEnemySpawn()->bossState.triggers = {"First", "Second"};
        auto* phases = boss->object->Get<BossPhaseController>();
        BossPhaseController::BossPhaseInfo& slam = phases->bossPhaseInfos.front();
        slam.callTrigger = true;
        phases->Enabled(true);
        boss->DecrementHealth(100, nullptr, false, "");
        world->Run(0.1f);
        ASSERT_TRUE(slam.isDones);
        slam.spellBook->OnCastingSpell(slam.spellBook);
        EXPECT_EQ(PathPointController::FiredTriggers(), std::vector<std::string>{"Pack - First"}) << life;
        boss->Enabled(false);
        boss->Enabled(true);
        EXPECT_FALSE(slam.isDones) << "he was enabled again in the same frame";
        boss->Enabled(false);
    }
}

TEST_F(Bosses, StayProtectedOnlyWhileTheirHelpersFight) {
    Pool("Enemy/Ringmaster Clone", 3);
    Pool("Enemy/Worzul Minion", 4);
    SummonerController::summoner->object->Position({180, 0, -5});  // the middle of the ring
    for (const Trick& trick : {Trick{"Ringmaster Hard", "ringmaster_three"}, Trick{"General Worzul", "worzul_lid"},
                               Trick{"General Worzul", "worzul_pies"}}) {
        SCOPED_TRACE(trick.book);
        Call(trick.boss);
        Cast(*boss->Staff()->GetSpell(trick.book));
        world->Run(15);
        Enemies helpers;
        for (EnemyController* enemy : EnemyController::enabledEnemies.All())
            if (enemy != boss) helpers.push_back(enemy);
        EXPECT_GE(helpers.size(), 3u);
        EXPECT_FALSE(boss->ModIsUnitAttackAble());
        helpers.back()->object->Position({900, 0, 0});  // this helper chases another character far away
        helpers.pop_back();
        for (EnemyController* helper : helpers) helper->DecrementHealth(9999, nullptr, false, "");
        EXPECT_TRUE(EndsWithin(15));
        EXPECT_EQ(Bound(), "");
        boss->Enabled(false);
    }
}

// The farewell is only a scene: the battle's speed returns to normal, and the same boss can be spawned again.
TEST_F(Bosses, PlayTheirFarewellAndLeaveNothingBehind) {
    for (const char* name : {"Stinger", "Bandit Chief", "Morguk Chief", "Elder Troll", "Troll Warlord", "General Novak",
                             "General Worzul", "Ringmaster"})
        for (const bool isCutShort : {false, true}) {
            SCOPED_TRACE(name);
            Call(name);
            world->Frame();
            boss->DecrementHealth(99999, nullptr, false, "");
            world->Run(0.5f);
            EXPECT_LT(Time::Scale(), 1);
            EXPECT_TRUE(Farewell::ProtectsSummoner());
            const Ref<Object> scene = boss->object->Child("Farewell");
            if (isCutShort) boss->object->Destroy();
            world->Run(isCutShort ? 0.1f : LONGEST_FAREWELL);
            EXPECT_EQ(Time::Scale(), 1);
            EXPECT_FALSE(Farewell::ProtectsSummoner());
            EXPECT_TRUE(EnemyController::enabledEnemies.Empty());
            if (scene) {
                for (const Object* guest : scene->Children()) EXPECT_FALSE(guest->Active()) << guest->name;
            }
            boss = nullptr;
        }
}

TEST_F(Bosses, DoNotWaitBehindATotemThatProtectsNobody) {
    Call("Troll Warlord Normal");
    BaseSpellBook& totem = *boss->Staff()->GetSpell("warlord_totem");
    Cast(totem);
    EXPECT_TRUE(EndsWithin(10));

    Pool("Wolf", 1);
    EnemyController* guard = Spawn(Group(Mode::Blockage, 1)).front();
    for (EnemyController* enemy : {boss, guard}) enemy->AddToActiveEnemies();
    Cast(totem);
    EXPECT_FALSE(EndsWithin(10));
    guard->Enabled(false);
    EXPECT_TRUE(EndsWithin(1));
    EXPECT_EQ(Bound(), "");
}

TEST_F(Bosses, RecoverFromAStunThatOutlastsTheirWeakness) {
    Call("Morguk Chief");
    const StatInfo stun{.affectedStat = BuffType::Stun};
    boss->IsBoss(false);
    boss->AddStat(stun);
    EXPECT_EQ(boss->CurrentState(), EnemyState::Stun);
    boss->IsBoss(true);
    boss->RemoveStat(stun);
    EXPECT_NE(boss->CurrentState(), EnemyState::Stun);
}
