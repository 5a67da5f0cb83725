#include "ContentFolder.h"
#include "FigureTest.h"
#include "battlefield/SortingOrderController.h"
#include "core/Instant.h"
#include "engine/data/Resources.h"
#include "records/EnemyClassType.h"
#include "records/EnemySpawn.h"
#include "records/UnitSkill.h"
#include "spells/AreaSpellBook.h"
#include "spells/BaseCastSpellCond.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/MagicFragment.h"
#include "spells/spare/ProjectileManager.h"
#include "things/BulletController.h"
#include "units/SummonerController.h"

// The parts that abilities are built from, including those that no ability of the game uses yet.

namespace {
// Ten frames a second. "Throw" and "Bow" have one event, "Juggle" has three.
const char* const JUGGLER = R"({"name": "Juggler", "scale": 1, "pages": ["Juggler.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Hold", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Throw", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0, 0, 0, 0],
             "events": [{"frame": 5, "text": "effect_on"}]},
            {"name": "Juggle", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
             "events": [{"frame": 2, "text": "one"}, {"frame": 4, "text": "two"}, {"frame": 7, "text": "three"}]},
            {"name": "Bow", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0],
             "events": [{"frame": 3, "text": "effect_on"}]}]})";

class SpellKindsTest : public FigureTest {
protected:
    ContentFolder content;
    SummonerController* summoner = nullptr;
    ZemStaff* staff = nullptr;
    int written = 0;

    void SetUp() override {
        Log::Quiet(true);
        content.Write("Collections/Juggler.json", JUGGLER);
        LineUp(content.path);
        Effect("hit", R"(<OneTimeDamage damageInfo="Physical 10 10"/>)");
        for (Object* it : {knight->object, wolf->object})
            it->Child("Sprite")->Get<AnimatedSprite>()->CollectionName("Juggler");
        summoner = Make<SummonerController>("Player");
        SummonerController::summoner = summoner;
        summoner->object->Position({200, 0, 0});
    }
    void Write(const std::string& name, const std::string& text) {
        content.Write("Test/" + name + ".xml", text);
        Resources::Open(HostEnvironment{.contentFolder = content.path});  // finds the new file
    }
    void Effect(const std::string& name, const std::string& fragment, int seconds = 0) {
        Write(name,
              fmt::format(R"(<Object><BaseSpellEffect magicFragments="Magic, Rest"/><Object name="Magic">{}</Object>
                                   <Object name="Rest"><SpellLifeSpan durationInSeconds="{}"/></Object></Object>)",
                          fragment, seconds));
    }
    /// Writes a template with a spell book and other behaviours, and adds the book to the owner's staff.
    BaseSpellBook* Give(Object* owner, const std::string& behaviours, std::string name = {}) {
        if (name.empty()) name = "book " + std::to_string(++written);
        Write(name, "<Object>" + behaviours + "</Object>");
        if (!staff) {
            Object* hand = Object::Create("Staff", owner);
            hand->layer = owner->layer;
            staff = hand->Add<ZemStaff>();
        }
        auto* prefab = Templates::Load("Test/" + name)->Get<BaseSpellBook>();
        // Two books with the same skill would replace each other.
        prefab->UnitSkill(static_cast<UnitSkill>(static_cast<int>(UnitSkill::BanditBuff) + ++written));
        return staff->AddSpell(prefab);
    }
    void Cast(BaseSpellBook* book, Object* target) {
        CastSpellInfo info;
        info.caster = staff->GetCaster();
        info.target = target;
        info.animator = info.caster->Child("Sprite")->Get<AnimatedSprite>();
        staff->Start(staff->CastSpell(book, info));
    }
    /// Lets the wolf cast an effect with this fragment on the target.
    void Suffer(Object* target, const std::string& fragment, int seconds = 0) {
        const std::string name = "trick " + std::to_string(++written);
        Effect(name, fragment, seconds);
        Cast(Give(wolf->object,
                  R"(<MeleeSpellBook spellRespondLayer="Player" areaOfEffect="100" spellEffectPrefab="Test/)" + name +
                      R"("/>)"),
             target);
    }
};
}  // namespace

TEST_F(SpellKindsTest, SpellsHitAtTheEventsOfTheCastersClips) {
    struct Timing {
        const char *book, *moments;
    };
    const Timing TIMINGS[] = {
        {R"(<MeleeSpellBook animationName="Throw" spellEffectPrefab="Test/hit"/>)", "0.5"},
        {R"(<ChannelSpellBook channelAnim="Hold" channelTime="2" animationName="Throw" spellEffectPrefab="Test/hit"/>)",
         "2.5"},
        {R"(<MultiAniTriggersSpellBook animationName="Juggle" unitEndAnimationName="Bow"
              unitEndAnimationSpellEffect="Test/hit"><aniSpellEffects>
              <AniTriggerSpellEffects triggerName="one" spellEffect="Test/hit"/>
              <AniTriggerSpellEffects triggerName="two" spellEffect="Test/hit"/>
              <AniTriggerSpellEffects triggerName="three" spellEffect="Test/hit"/></aniSpellEffects>
            </MultiAniTriggersSpellBook>)",
         "0.2 0.4 0.7 1.3"},
        // The effects are triggered strictly in their order. "one" comes before "two" in the clip, so it is missed.
        {R"(<MultiAniTriggersSpellBook animationName="Juggle"><aniSpellEffects>
              <AniTriggerSpellEffects triggerName="two" spellEffect="Test/hit"/>
              <AniTriggerSpellEffects triggerName="one" spellEffect="Test/hit"/></aniSpellEffects>
            </MultiAniTriggersSpellBook>)",
         "0.4"},
    };
    for (const Timing& timing : TIMINGS) {
        SCOPED_TRACE(timing.book);
        BaseSpellBook* book = Give(knight->object, timing.book);
        book->spellRespondLayer = Layer("Enemy");
        const float begun = Time::Now();
        Cast(book, wolf->object);
        std::string moments;
        for (int hits = 0; Time::Now() < begun + 5; world->Frame(0.02f))
            if (wolf->diary.Hits() > hits)
                moments += fmt::format("{}{:.1f}", hits++ == 0 ? "" : " ", Time::Now() - begun - 0.04f);
        EXPECT_EQ(moments, timing.moments);
        EXPECT_FALSE(staff->IsCastingSpell());
        Run(3);
        EXPECT_FALSE(book->isCoolDowning);
        wolf->diary = {};
    }
}

TEST_F(SpellKindsTest, ASpellBookRemovedDuringACastIsReadyForItsNextOwner) {
    BaseSpellBook* book = Give(knight->object, R"(<MeleeSpellBook spellRespondLayer="Enemy" animationName="Throw"
        spellEffectPrefab="Test/hit"/>)",
                               "blow");
    Cast(book, wolf->object);
    Run(0.2f);
    staff->RemoveSpellBook(book);
    staff = nullptr;
    ASSERT_EQ(Give(comrade->object, "", "blow"), book);
    Run(2);
    EXPECT_FALSE(book->isCoolDowning);
    EXPECT_FALSE(wolf->diary.IsHit());
}

TEST_F(SpellKindsTest, AShotAtATargetThatHasLeftFliesToItsLastPosition) {
    content.Write("Prefabs/Weapon/Arrow.xml",
                  R"(<Object layer="Projectile"><BulletController bulletType="Arrow" bulletAnim="Hold"/><BoxCollider/>
                     <Object name="Body"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    Resources::Open(HostEnvironment{.contentFolder = content.path});
    Cast(Give(knight->object, R"(<RangeSpellBook spellRespondLayer="Enemy" animationName="Throw"
        projectileType="MoveStraight" projectileTravelSpeed="20" spellEffectPrefab="Test/hit"/>)"),
         wolf->object);
    const float there = wolf->object->Position().x;
    Run(0.2f);
    wolf->object->Position(Instant::AssetHidePos);
    float furthest = 0;
    for (int frame = 0; frame < 90; ++frame) {
        world->Frame(1.0f / 30);
        for (const BulletController* star : BulletController::activeBullets.All()) {
            furthest = std::max(furthest, star->object->Position().x);
            ASSERT_LT(std::abs(star->object->Position().z), 1);
        }
    }
    EXPECT_NEAR(furthest, there, 1);
    EXPECT_FALSE(wolf->diary.IsHit());
}

TEST_F(SpellKindsTest, AShotFliesBetweenThePositionsWhereTheFiguresAreDrawn) {
    content.Write("Prefabs/Weapon/Arrow.xml",
                  R"(<Object layer="Projectile"><BulletController bulletType="Arrow" bulletAnim="Hold"/><BoxCollider/>
                       <Object name="Body"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    Resources::Open(HostEnvironment{.contentFolder = content.path});
    knight->object->GetOrAdd<SortingOrderController>()->DrawOffset({-4, 0, 0});
    wolf->object->GetOrAdd<SortingOrderController>()->DrawOffset({6, 0, 0});
    BaseSpellBook* star = Give(knight->object, R"(<RangeSpellBook spellRespondLayer="Enemy" bulletType="Arrow"
        projectileType="MoveStraight" projectileTravelSpeed="20" spellEffectPrefab="Test/hit"/>)");
    Cast(star, wolf->object);
    float from = 100, to = -100;
    for (int frame = 0; frame < 120; ++frame) {
        world->Frame();
        for (const BulletController* shot : BulletController::activeBullets.All()) {
            from = std::min(from, shot->object->Position().x);
            to = std::max(to, shot->object->Position().x);
        }
    }
    EXPECT_NEAR(from, knight->object->Position().x - 4, 0.5f);
    EXPECT_NEAR(to, wolf->object->Position().x + 6, 0.5f);
}

TEST_F(SpellKindsTest, AnAuraStartsAtOnceAndAffectsEnemiesThatEnterIt) {
    Write("aura", R"(<Object layer="Projectile"><AuraSpell/><Body/><SphereCollider/></Object>)");
    cub->object->Position({200, 0, 0});
    wolf->object->Position({60, 0, 0});
    Give(
        knight->object,
        R"(<AreaSpellBook spellType="Aura" spellRespondLayer="Enemy" areaOfEffect="40" goneWithCaster="true" selfCast="true"
                              areaSpellPrefab="Test/aura" spellEffectPrefab="Test/hit"/>)");
    Run(1);
    EXPECT_EQ(wolf->diary.Text(), "");
    wolf->object->Position({20, 0, 0});
    Run(1);
    EXPECT_EQ(wolf->diary.Text(), "10 in 1");
    EXPECT_EQ(cub->diary.Text() + comrade->diary.Text(), "");
    knight->OnDeadEventHandler(knight->object);
    cub->object->Position({20, 0, 0});
    Run(1);
    EXPECT_EQ(cub->diary.Text(), "") << "the aura must end with its caster";
}

TEST_F(SpellKindsTest, AShieldFadesWithItsPresentCasterAndIsResetInThePool) {
    Write("shield", R"(<Object><AreaSpell pulseCount="-1" delayInSeconds="0" spellSprite="Picture"/>
                       <Object name="Picture"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    auto* book = static_cast<AreaSpellBook*>(Give(knight->object, R"(<AreaSpellBook spellType="Shield"
        spellRespondLayer="Enemy" goneWithCaster="true" areaSpellPrefab="Test/shield"/>)",
                                                  "lent"));
    Cast(book, knight->object);
    Run(0.2f);
    staff->RemoveSpellBook(book);
    staff = nullptr;
    ASSERT_EQ(Give(comrade->object, "", "lent"), book);
    Cast(book, comrade->object);
    Run(0.2f);
    Object* shield = book->CurrentAreaSpell()->object;
    auto* picture = shield->Child("Picture")->Get<AnimatedSprite>();

    knight->OnDeadEventHandler(knight->object);
    Run(0.5f);
    EXPECT_EQ(picture->Alpha(), 1) << "the spell book no longer belongs to the knight";
    comrade->OnDeadEventHandler(comrade->object);
    Run(0.5f);
    EXPECT_LT(picture->Alpha(), 1);
    picture->ShowFrame("Throw", -1);
    Pool::Return(shield);
    EXPECT_EQ(picture->Alpha(), 1);
    ASSERT_EQ(Pool::Take("Test/shield"), shield);
    EXPECT_EQ(picture->CurrentFrame(), 0) << "a reused shield must start its clip again";
}

TEST_F(SpellKindsTest, AProjectileThrownInAnArcActsWhenItLands) {
    Write("stone", "<Object/>");
    auto* thrower = Object::Create("Thrower")->Add<ProjectileManager>();
    thrower->projectile = Templates::Load("Test/stone");
    BaseSpellEffect* hit =
        BaseSpellEffect::InstantiateAndInit(Templates::Load("Test/hit")->Get<BaseSpellEffect>(), wolf->object);
    int done = 0;
    const Subscription told = hit->magicFragments[0]->MagicDoneHandler.Listen([&done](MagicFragment*) { ++done; });
    CastSpellInfo info;
    info.caster = knight->object;
    info.target = wolf->object;
    thrower->InitAndShoot(info, hit, 1);
    Run(0.3f);
    EXPECT_GT(Scene::Find("stone")->Position().z, 7) << "the stone must fly above the characters";
    EXPECT_EQ(wolf->diary.Text(), "");
    Run(1);
    EXPECT_EQ(wolf->diary.Text(), "10 in 1");
    EXPECT_EQ(done, 1);
}

TEST_F(SpellKindsTest, AnEffectEndsTheCooldownOfASpellBookAndShortensTheNextOnes) {
    BaseSpellBook* slow =
        Give(wolf->object, R"(<MeleeSpellBook spellRespondLayer="Player" coolDown="10"/>)", "slow_one");
    Cast(slow, knight->object);
    Run(2);
    EXPECT_TRUE(slow->isCoolDowning);
    Suffer(knight->object, R"(<ModifySpellBookCoolDown spellBookName="slow_one"/>)", 4);
    Run(0.2f);
    EXPECT_FALSE(slow->isCoolDowning);
    Cast(slow, knight->object);
    Run(0.8f);
    EXPECT_TRUE(slow->isCoolDowning);
    Run(0.4f);
    EXPECT_FALSE(slow->isCoolDowning) << "the cooldown lasts one second instead of ten";
    Run(4);
    EXPECT_TRUE(slow->isCoolDowning) << "after the effect, the spell book is blocked until the next one";
}

TEST_F(SpellKindsTest, ABlackHoleDrawsUnitsButNotTheSummoner) {
    const std::string pull = R"(<Blackhole duration="2" suctionPower="10"><gravityCurve><keys><Key value="1"/></keys>
                                </gravityCurve></Blackhole>)";
    wolf->object->Position({0, 0, 0});
    for (Object* it : {knight->object, summoner->object}) {
        it->Position({50, 0, 0});
        Suffer(it, pull);
        Run(4);
    }
    EXPECT_NEAR(knight->object->Position().x, 30, 2);
    EXPECT_EQ(summoner->object->Position().x, 50);
}

TEST_F(SpellKindsTest, TeleportMovesTheCasterToASuitablePlace) {
    struct Leap {
        const char* how;
        float least, most;  // distance from the summoner
    };
    const Leap LEAPS[] = {
        {R"(<Teleport teleportLocation="230 0 0"/>)", 30, 30},
        {R"(<Teleport fixedTeleportLocations="200 0 70, 130 0 0"/>)", 70, 70},
        {R"(<Teleport minRandomPosRad="20" randomPosRad="40"/>)", 30, 85},
    };
    for (const Leap& leap : LEAPS) {
        SCOPED_TRACE(leap.how);
        wolf->object->Position({200, 0, 5});
        Suffer(knight->object, leap.how);
        Run(2);
        const float way = distance(wolf->object->Position(), summoner->object->Position());
        EXPECT_GE(way, leap.least - 0.01f);
        EXPECT_LE(way, leap.most + 0.01f);
    }
}

TEST_F(SpellKindsTest, EnemiesSpawnOthersAndCopiesOfThemselves) {
    std::vector<Foe*> pool;
    for (int i = 0; i < 6; ++i) pool.push_back(Make<Foe>("Enemy"));
    for (Foe* it : pool) {
        it->classType = EnemyClassType::Cursed_Bat;
        it->enemyDetail.baseHealth = 301;
        it->enemyDetail.baseMana = 5;
    }
    wolf->enemyDetail.baseHealth = 2000;
    Suffer(knight->object, R"(<SpawnUnits enemyClass="Cursed_Bat" amountToSpawn="3" sameHpPercentWithCaster="true"/>)");
    Run(0.1f);
    std::vector<vec3> places{summoner->object->Position()};
    for (Foe* it : pool) {
        if (!it->Enabled()) continue;
        EXPECT_EQ(it->enemyDetail.health, 150);
        EXPECT_EQ(it->enemyDetail.mana, 0);
        for (const vec3 other : places) EXPECT_GE(distance(other, it->object->Position()), 15);
        places.push_back(it->object->Position());
    }
    EXPECT_EQ(places.size(), 4u);

    for (Foe* it : pool) it->Enabled(false);
    Suffer(knight->object, R"(<MirrorImage enemyClass="Cursed_Bat" amountToSpawn="3"
                                spawnPositions="160 0 0, 240 0 0, 200 0 40, 200 0 -40"/>)");
    Run(0.1f);
    std::set<std::pair<int, int>> taken{{wolf->object->Position().x, wolf->object->Position().z}};
    for (const Foe* it : pool)
        if (it->Enabled()) taken.insert({it->object->Position().x, it->object->Position().z});
    EXPECT_EQ(taken, (std::set<std::pair<int, int>>{{160, 0}, {200, -40}, {200, 40}, {240, 0}}));
}

TEST_F(SpellKindsTest, ConditionsTellWhenACastIsWorthIt) {
    // The knight stands at 0. The wolf and the cub stand at these positions, and another enemy stands behind the wolf.
    struct Case {
        const char* condition;
        float wolf, cub;
        float knightsHealth, wolfsHealth;
        bool isWorthIt;
    };
    const Case CASES[] = {
        {"ArcShotSpellCond", 40, 45, 100, 100, true},      {"ArcShotSpellCond", 40, 55, 100, 100, false},
        {"BurstShootSpellCond", 30, 45, 100, 100, true},   {"BurstShootSpellCond", 30, 15, 100, 100, false},
        {"GroundZeroSpellCond", 25, 28, 100, 5, true},     {"GroundZeroSpellCond", 25, 40, 100, 20, false},
        {"GroundZeroSpellCond", 25, 40, 100, 21, true},    {"HeroCallSpellCond", 48, 90, 100, 100, true},
        {"HeroCallSpellCond", 60, 48, 100, 100, false},    {"LumishotSpellCond", 40, 50, 100, 100, true},
        {"LumishotSpellCond", 40, 90, 100, 100, false},    {"BombClusterSpellCond", 30, 90, 100, 9, true},
        {"BombClusterSpellCond", 30, 90, 100, 8, false},   {"BombClusterSpellCond", 30, 15, 100, 9, false},
        {"BullEyeSpellCond", 30, 90, 100, 31, true},       {"BullEyeSpellCond", 30, 90, 100, 30, false},
        {"SuretyStrikeSpellCond", 30, 90, 100, 11, true},  {"SuretyStrikeSpellCond", 30, 90, 100, 10, false},
        {"SpinBinSpellCond", 25, 28, 20, 100, true},       {"SpinBinSpellCond", 25, 90, 20, 100, false},
        {"SpinBinSpellCond", 25, 90, 21, 100, true},       {"PyrestormSpellCond", 25, 28, 40, 100, false},
        {"PyrestormSpellCond", 25, 28, 41, 100, true},     {"SlashGashSpellCond", 25, 90, 40, 100, false},
        {"SlashGashSpellCond", 25, 90, 41, 100, true},     {"LevelHpBasedSpellCond", 25, 90, 50, 100, true},
        {"LevelHpBasedSpellCond", 25, 90, 51, 100, false}, {"NotSpellCond", 25, 28, 100, 100, false},
    };
    Foe* other = Make<Foe>("Enemy");
    EnemyController::activeEnemies.Add(other);
    world->Frame();
    knight->attackRadius = 50;
    knight->object->Position(vec3(0));
    for (const Case& it : CASES) {
        SCOPED_TRACE(fmt::format("{} {} {} {} {}", it.condition, it.wolf, it.cub, it.knightsHealth, it.wolfsHealth));
        wolf->object->Position({it.wolf, 0, 0});
        other->object->Position({it.wolf + 1, 0, 0});
        cub->object->Position({it.cub, 0, 0});
        knight->health = it.knightsHealth;
        wolf->health = it.wolfsHealth;
        const std::string levels =
            it.condition == std::string("LevelHpBasedSpellCond")
                ? R"(<unitLevelHpInfo><UnitLevelHpInfo unitLevel="1" castIfHpLowerThan="50"/></unitLevelHpInfo>)"
                : "";
        BaseSpellBook* book = Give(knight->object,
                                   R"(<MeleeSpellBook spellRespondLayer="Enemy" areaOfEffect="30" castingRange="50"
                                        spellEffectPrefab="Test/hit"/><)" +
                                       std::string(it.condition) + ">" + levels + "</" + it.condition + ">");
        CastSpellInfo info;
        info.caster = knight->object;
        info.target = wolf->object;
        EXPECT_EQ(book->CastSpellCond()->ShouldCastSpell(info), it.isWorthIt);
        staff->RemoveSpellBook(book);
    }
}
