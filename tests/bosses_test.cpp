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
/// The longest spell, buff, warning sign and farewell (the last scene of a boss) end within these times.
constexpr float MAX_SPELL_SECONDS = 90, MAX_BUFF_SECONDS = 8, MAX_SIGN_SECONDS = 11, MAX_FAREWELL_SECONDS = 11;

/// A boss and a knight who takes no action, so that each spell can be tested alone.
class Bosses : public Fight {
protected:
    PassiveUnit* knight = nullptr;
    EnemyController* boss = nullptr;

    void SetUp() override {
        content.LinkGameFolders(CONTENT, {"Collections", "Prefabs", "Skills", "Sounds", "UI"});
        Fight::SetUp();
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        knight = CreateCharacter<PassiveUnit>("Player");
        PlayerController::enabledFollowers.Add(knight);
        world->Frame();
        knight->object->Position({16, 0, 0});
    }

    /// Spawns a boss that casts only what the test tells him to, and places him beside the knight.
    void SpawnBoss(const std::string& templateName) {
        const EnemyClassType bossClass =
            Templates::Load("Prefabs/Enemy/" + templateName)->Get<EnemyController>()->classType;
        if (EnemyController::GetAvailableEnemies(bossClass, 1).empty())
            FillPool(("Enemy/" + templateName).c_str(), /*count=*/1);
        EnemySpawn spawn = DescribeWolfPack(SpawnMode::Blockage);
        spawn.multipleSpawns = {{bossClass, 1}};  // instead of the wolves
        boss = Spawn(spawn).front();
        boss->object->Position({24, 0, 0});
        boss->object->Get<BossPhaseController>()->Enabled(false);
        for (const Ref<BaseSpellBook>& book : boss->Staff()->SpellBooks()) book->isCoolDowning = true;
    }
    /// Lets the boss cast this spell at the knight.
    void Cast(BaseSpellBook& book) const {
        book.isCoolDowning = false;
        CastSpellInfo info;
        info.caster = boss->object;
        info.target = knight->object;
        info.animator = boss->Sprite();
        boss->SetFacingScale(knight->object->Position());
        boss->Start(boss->DoNewSkill({&book}, info));
    }
    /// Returns false if the boss is still casting after this time.
    bool RunUntilCastEnds(float maxSeconds) {
        for (const float endTime = Time::Now() + maxSeconds; boss->IsCastingSpell() && Time::Now() < endTime;)
            world->Frame();
        return !boss->IsCastingSpell();
    }
    /// Returns what a spell has changed on the boss and not restored.
    std::string RemainingRestrictions() const {
        std::string restrictions;
        if (!boss->ModIsUnitAttackAble()) restrictions += "he cannot be attacked ";
        if (boss->life.immortal) restrictions += "he is immortal ";
        if (!boss->IsBoss()) restrictions += "he is no boss ";
        return restrictions;
    }
};

struct BossSpell {
    const char *bossName, *spellName;
    const char* expectedEffects;  // on the knight, as `EffectLog::EffectNames` returns them
};
const BossSpell BOSS_SPELLS[] = {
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
    for (const float offsetX : {-8.0f, 8.0f})
        for (const BossSpell& spell : BOSS_SPELLS) {
            SCOPED_TRACE(fmt::format("{} to the {}", spell.spellName, offsetX < 0 ? "left" : "right"));
            Chance::Seed(1);
            SpawnBoss(spell.bossName);
            world->Frame();
            knight->object->Position(boss->object->Position() + vec3(offsetX, 0, 0));
            BaseSpellBook* spellBook = boss->Staff()->GetSpell(spell.spellName);
            ASSERT_TRUE(spellBook);
            Cast(*spellBook);
            const float startTime = Time::Now();
            while (boss->IsCastingSpell() && !knight->effectLog.WasHit() && Time::Now() < startTime + MAX_SPELL_SECONDS)
                world->Frame();
            EXPECT_TRUE(!knight->effectLog.WasHit() || Time::Now() >= startTime + 1)
                << "the spell hits after " << Time::Now() - startTime << " seconds";
            EXPECT_TRUE(RunUntilCastEnds(MAX_SPELL_SECONDS));
            EXPECT_EQ(RemainingRestrictions(), "");
            world->Run(MAX_BUFF_SECONDS);  // a buff that ended later would be logged for the next spell
            EXPECT_EQ(knight->effectLog.EffectNames(), spell.expectedEffects);
            knight->effectLog = {};
            boss->Enabled(false);
        }
}

TEST_F(Bosses, StopTheirWarningSoundWhenTheyHitOrDie) {
    for (const BossSpell& spell : BOSS_SPELLS)
        for (const bool bossDies : {false, true}) {
            SCOPED_TRACE(spell.spellName);
            SpawnBoss(spell.bossName);
            BaseSpellBook& spellBook = *boss->Staff()->GetSpell(spell.spellName);
            const std::string warningSound = ClassTable::MemberAsText(spellBook, "channelingSound").value_or("");
            if (!warningSound.empty()) {
                Cast(spellBook);
                world->Run(0.5f);
                EXPECT_TRUE(Sound::IsPlaying(warningSound));
                boss->ModIsUnitAttackAble(true);  // some spells protect him
                if (bossDies)
                    boss->DecrementHealth(99999, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
                while (!bossDies && boss->IsCastingSpell() && !knight->effectLog.WasHit()) world->Frame();
                EXPECT_FALSE(Sound::IsPlaying(warningSound))
                    << (bossDies ? "he has died" : "he has hit or ended his spell");
            }
            boss->object->Destroy();
            world->Run(0.1f);
            boss = nullptr;
            knight->effectLog = {};
        }
}

namespace {
const StatInfo STUN{.affectedStat = BuffType::Stun};

/// An event that can interrupt a spell, and how that event is undone a moment later.
struct Interruption {
    const char* name;
    void (*start)(EnemyController& boss);
    void (*undo)(EnemyController& boss) = [](EnemyController&) {};
};
const Interruption INTERRUPTIONS[] = {
    {"his disguise is torn off", [](EnemyController& boss) { boss.RevealDisguisedEnemy(); }},
    {"he falls",
     [](EnemyController& boss) {
         boss.DecrementHealth(99999, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
     }},
    {"the battle is left", [](EnemyController& boss) { boss.Enabled(false); }},
    {"he is stunned", [](EnemyController& boss) { boss.AddStat(STUN); },
     [](EnemyController& boss) { boss.RemoveStat(STUN); }},
    {"the Summoner falls", [](EnemyController&) { SummonerController::summoner->IsDead(true); },
     [](EnemyController&) { SummonerController::summoner->IsDead(false); }},
};
constexpr float INTERRUPTION_TIMES[] = {0.3f, 2.1f, 5.7f};  // seconds after the beginning of the spell
}  // namespace

TEST_F(Bosses, CanBeAttackedAndFightOnAfterAnInterruptedSpell) {
    PlayerController::enabledFollowers.Remove(knight);  // so that the boss attacks the Summoner
    for (const BossSpell& spell : BOSS_SPELLS) {
        SCOPED_TRACE(spell.spellName);
        for (const Interruption& interruption : INTERRUPTIONS)
            for (const float secondsIntoCast : INTERRUPTION_TIMES) {
                Chance::Seed(static_cast<int>(secondsIntoCast));
                if (!boss || !boss->Enabled()) SpawnBoss(spell.bossName);
                Cast(*boss->Staff()->GetSpell(spell.spellName));
                world->Run(secondsIntoCast);
                interruption.start(*boss);
                world->Run(0.1f);
                interruption.undo(*boss);
                // A spell that still runs may protect him, for example while he is below ground.
                EXPECT_EQ(boss->IsCastingSpell() ? "" : RemainingRestrictions(), "")
                    << interruption.name << " after " << secondsIntoCast << " seconds";
            }
        // A restart of the battle destroys him with the whole stage.
        if (!boss->Enabled()) SpawnBoss(spell.bossName);
        Cast(*boss->Staff()->GetSpell(spell.spellName));
        world->Run(INTERRUPTION_TIMES[1]);
        boss->object->Destroy();
        world->Run(MAX_SIGN_SECONDS);
        EXPECT_EQ(Scene::All<VectorScaleTween>().size() + Scene::All<AimController>().size() +
                      Scene::All<TapHereIndicator>().size() + Scene::All<BaseSpell>().size(),
                  0u)
            << "a warning or a part of the spell has stayed on the battlefield";
        SpawnBoss(spell.bossName);
        boss->attackType = AttackType::Melee;  // ranged enemies need battle points, which this test does not have
        EXPECT_TRUE(RunUntilSummonerIsHit(/*maxSeconds=*/20)) << "he does not fight on";
        boss->Enabled(false);
        knight->effectLog = {};
    }
}

TEST_F(Bosses, ShowADangerSignAboveUnitsThatWillBeHit) {
    SpawnBoss("Stinger");
    const Ref<VectorScaleTween> ring = VectorScaleTween::DrawRing(boss, {40, 0, 0}, 10);
    const auto showsSignAt = [&](vec3 unitPosition) {
        knight->object->Position(unitPosition);
        world->Frame();
        return Scene::Find("Danger Sign") != nullptr;
    };
    EXPECT_FALSE(showsSignAt({29, 0, 0}));
    EXPECT_TRUE(showsSignAt({31, 0, 0}));
    EXPECT_FALSE(showsSignAt({40, 0, 8}));  // a ring is drawn as an ellipse, less deep than wide
    EXPECT_TRUE(showsSignAt({40, 0, 6}));
    ring->object->Destroy();
    world->Frame();
    EXPECT_FALSE(showsSignAt({40, 0, 0}));
}

// The ring on the ground that warns of an attack.
TEST_F(Bosses, ARingDisappearsEvenIfItShrinksBeforeItHasGrown) {
    SpawnBoss("Stinger");
    const Ref<VectorScaleTween> ring = VectorScaleTween::DrawRing(boss, {40, 0, 0}, VectorScaleTween::INVISIBLE_RADIUS);
    ring->TweenRadius(10, 0.3f);
    world->Run(0.1f);
    ring->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, 0.3f);
    world->Run(0.4f);
    EXPECT_FALSE(ring);
}

// While the Stinger tunnels, attacks cannot kill this boss. With little health, the Stinger tunnels twice, and rests
// above the ground in between.
TEST_F(Bosses, CanBeDefeatedWheneverTheyCanBeAttacked) {
    SpawnBoss("Stinger");
    boss->enemyDetail.health = 400;
    Cast(*boss->Staff()->GetSpell("stinger_dig"));
    float attackableButImmortalSeconds = 0;
    for (; boss->IsCastingSpell(); world->Frame()) {
        const bool isDiggingIn = boss->Sprite()->IsPlaying("Dig In");
        if (boss->life.immortal && boss->IsAttackable() && !isDiggingIn) attackableButImmortalSeconds += Time::Delta();
    }
    EXPECT_LT(attackableButImmortalSeconds, 0.1f);
}

TEST_F(Bosses, GiveUpTheirBattlePointWhenTheyDigIn) {
    SpawnBoss("Stinger");
    BattlePoint battlePoint;
    boss->CurBattlePoint(&battlePoint);
    Cast(*boss->Staff()->GetSpell("stinger_dig"));
    while (boss->IsCastingSpell() && !boss->Sprite()->IsPlaying("Dig Out")) world->Frame();
    EXPECT_TRUE(boss->IsCastingSpell());
    EXPECT_FALSE(boss->CurBattlePoint());
}

TEST_F(Bosses, CircleTheSummonerAtHerPresentPosition) {
    SpawnBoss("General Worzul Normal");
    constexpr float distanceFromSummoner = 36;  // of the places to which he runs
    for (const float x : {0.0f, 300.0f}) {
        SummonerController::summoner->object->Position({x, 0, 0});
        Cast(*boss->Staff()->GetSpell("worzul_fire"));
        EXPECT_TRUE(RunUntilCastEnds(MAX_SPELL_SECONDS));
        EXPECT_NEAR(distance(boss->object->Position(), vec3(x, 0, 0)), distanceFromSummoner, 0.1f);
    }
}

TEST_F(Bosses, ChargeAtTheUnitFarthestAway) {
    PassiveUnit* archer = CreateCharacter<PassiveUnit>("Player");
    PlayerController::enabledFollowers.Add(archer);
    archer->object->Position({-16, 0, 0});
    SpawnBoss("Bandit Chief");
    knight->object->Position({28, 0, 2});  // behind the boss
    Cast(*boss->Staff()->GetSpell("chief_charge"));
    EXPECT_TRUE(RunUntilCastEnds(MAX_SPELL_SECONDS));
    EXPECT_TRUE(archer->effectLog.WasHit());
}

// As a boss loses health, his phases begin. The first spell of a phase can fire the next trigger of his list.
TEST_F(Bosses, CountTheirTriggersFromTheStartInEachLife) {
    for (int life = 0; life < 2; ++life) {
        SpawnBoss("Bandit Chief");
        boss->AssignedEnemySpawn()->bossState.triggers = {"First", "Second"};
        auto* phases = boss->object->Get<BossPhaseController>();
        BossPhaseController::BossPhaseInfo& slamPhase = phases->bossPhaseInfos.front();
        slamPhase.callTrigger = true;
        phases->Enabled(true);
        boss->DecrementHealth(100, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
        world->Run(0.1f);
        ASSERT_TRUE(slamPhase.isDones);
        slamPhase.spellBook->OnCastingSpell(slamPhase.spellBook);  // as if he cast the spell
        EXPECT_EQ(PathPointController::FiredTriggers(), std::vector<std::string>{"Pack - First"})
            << "life " << life + 1;
        boss->Enabled(false);
        boss->Enabled(true);
        EXPECT_FALSE(slamPhase.isDones) << "a new life has no phases yet, even if it begins in the same frame";
        boss->Enabled(false);
    }
}

TEST_F(Bosses, StayProtectedOnlyWhileTheirHelpersFight) {
    FillPool("Enemy/Ringmaster Clone", 3);
    FillPool("Enemy/Worzul Minion", 4);
    // She stands in the middle of the circus ring, where the Ringmaster and his copies appear.
    SummonerController::summoner->object->Position({180, 0, -5});
    for (const BossSpell& spell :
         {BossSpell{"Ringmaster Hard", "ringmaster_three"}, BossSpell{"General Worzul", "worzul_lid"},
          BossSpell{"General Worzul", "worzul_pies"}}) {
        SCOPED_TRACE(spell.spellName);
        SpawnBoss(spell.bossName);
        Cast(*boss->Staff()->GetSpell(spell.spellName));
        world->Run(15);
        Enemies helpers;
        for (EnemyController* enemy : EnemyController::enabledEnemies.All())
            if (enemy != boss) helpers.push_back(enemy);
        EXPECT_GE(helpers.size(), 3u);
        EXPECT_FALSE(boss->ModIsUnitAttackAble());
        helpers.back()->object->Position({900, 0, 0});  // this helper chases another character far away
        helpers.pop_back();
        for (EnemyController* helper : helpers)
            helper->DecrementHealth(9999, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
        EXPECT_TRUE(RunUntilCastEnds(15));
        EXPECT_EQ(RemainingRestrictions(), "");
        boss->Enabled(false);
    }
}

// The farewell is only a scene: the battle's speed returns to normal, and the same boss can be spawned again.
TEST_F(Bosses, PlayTheirFarewellAndLeaveNothingBehind) {
    for (const char* name : {"Stinger", "Bandit Chief", "Morguk Chief", "Elder Troll", "Troll Warlord", "General Novak",
                             "General Worzul", "Ringmaster"})
        for (const bool isCutShort : {false, true}) {
            SCOPED_TRACE(name);
            SpawnBoss(name);
            world->Frame();
            boss->DecrementHealth(99999, /*attacker=*/nullptr, /*isRangeAttack=*/false, /*effectName=*/"");
            world->Run(0.5f);
            EXPECT_LT(Time::Scale(), 1) << "his death must be shown in slow motion";
            EXPECT_TRUE(Farewell::ProtectsSummoner());
            const Ref<Object> farewellScene = boss->object->Child("Farewell");
            if (isCutShort) boss->object->Destroy();
            world->Run(isCutShort ? 0.1f : MAX_FAREWELL_SECONDS);
            EXPECT_EQ(Time::Scale(), 1);
            EXPECT_FALSE(Farewell::ProtectsSummoner());
            EXPECT_TRUE(EnemyController::enabledEnemies.Empty());
            if (farewellScene) {
                for (const Object* actor : farewellScene->Children()) EXPECT_FALSE(actor->Active()) << actor->name;
            }
            boss = nullptr;
        }
}

// The Troll Warlord's totem helps his guards. He waits until they are defeated.
TEST_F(Bosses, DoNotWaitBehindATotemThatProtectsNobody) {
    SpawnBoss("Troll Warlord Normal");
    BaseSpellBook& totem = *boss->Staff()->GetSpell("warlord_totem");
    Cast(totem);
    EXPECT_TRUE(RunUntilCastEnds(10));

    FillPool("Wolf", /*count=*/1);
    EnemyController* guard = Spawn(DescribeWolfPack(SpawnMode::Blockage, /*wolfCount=*/1)).front();
    for (EnemyController* enemy : {boss, guard}) enemy->AddToActiveEnemies();
    Cast(totem);
    EXPECT_FALSE(RunUntilCastEnds(10));
    guard->Enabled(false);
    EXPECT_TRUE(RunUntilCastEnds(1));
    EXPECT_EQ(RemainingRestrictions(), "");
}

TEST_F(Bosses, RecoverFromAStunThatOutlastsTheirWeakness) {
    SpawnBoss("Morguk Chief");
    const StatInfo stun{.affectedStat = BuffType::Stun};
    boss->IsBoss(false);  // some spells do this until they end, and he can be stunned meanwhile
    boss->AddStat(stun);
    EXPECT_EQ(boss->CurrentState(), EnemyState::Stun);
    boss->IsBoss(true);
    boss->RemoveStat(stun);
    EXPECT_NE(boss->CurrentState(), EnemyState::Stun);
}
