/*
 * Builds skills from small pieces of XML, casts them in a little battle and checks when they hit,
 * whom they hit and what state they leave behind. A test writes its templates into a content
 * folder, `GiveSpellBook` puts the resulting book on a staff, and `Cast` starts it. The cast then
 * goes on while the test steps the world, and the result is mostly read from the `effectLog` of
 * the target. The fixture keeps one staff at a time, and its caster is the one who casts. So a
 * test that hands a book to another owner must first set `staff` to null.
 */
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

// The parts of a skill: the spell book, which casts the skill, the effect, and the condition for a cast. Includes parts
// that no skill of the game uses yet.

namespace {
// The clips show ten frames a second, so an event at frame 5 comes after half a second. Spells hit at these events.
const char* const JUGGLER_COLLECTION = R"({"name": "Juggler", "scale": 1, "pages": ["Juggler.png"],
  "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
  "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Hold", "rate": 10, "loop": true, "frames": [0, 0]},
            {"name": "Throw", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0, 0, 0, 0],
             "events": [{"frame": 5, "text": "effect_on"}]},
            {"name": "Juggle", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
             "events": [{"frame": 2, "text": "one"}, {"frame": 4, "text": "two"}, {"frame": 7, "text": "three"}]},
            {"name": "Bow", "rate": 10, "loop": false, "frames": [0, 0, 0, 0, 0],
             "events": [{"frame": 3, "text": "effect_on"}]}]})";

// The helpers build on each other: `LetWolfCastAt` writes an effect, then uses `GiveSpellBook` and
// `Cast`. They share `staff` and `lastUsedNumber`, so the order of calls in a test decides who
// casts and which names are used.
class SpellKindsTest : public FigureTest {
protected:
    ContentFolder content;
    SummonerController* summoner = nullptr;
    // Null until the first call of `GiveSpellBook`, which creates it for the owner of that call.
    // Later calls add to this staff and take no notice of their `owner`.
    ZemStaff* staff = nullptr;
    // Effects, books and skills draw from the same counter. The first `LetWolfCastAt` of a test,
    // for example, uses "trick 1", then "book 2", then the skill that is three after BanditBuff.
    int lastUsedNumber = 0;  // the last number that was used to make a name or a skill unique

    // The collection must be in the folder before the characters are created and before their
    // sprites ask for it by name. The cub and the comrade do not get these clips.
    void SetUp() override {
        Log::Quiet(true);
        content.Write("Collections/Juggler.json", JUGGLER_COLLECTION);
        CreateCharacters(content.path);
        // The standard effect of these tests. One hit shows up in an effect log as "10 in 1".
        WriteEffect("hit", R"(<OneTimeDamage damageInfo="Physical 10 10"/>)");
        for (Object* character : {knight->object, wolf->object})
            character->Child("Sprite")->Get<AnimatedSprite>()->CollectionName("Juggler");
        summoner = CreateCharacter<SummonerController>("Player");
        // The shared pointer must be set by hand, because the tests create the summoner directly.
        // The position of x = 200 is the point from which the teleport test measures its
        // distances.
        SummonerController::summoner = summoner;
        summoner->object->Position({200, 0, 0});
    }
    // The template can then be loaded as "Test/" and its name, without the file ending. Writing a
    // name again after it has been loaded changes the file, but not the loaded template.
    void WriteTemplate(const std::string& name, const std::string& text) {
        content.Write("Test/" + name + ".xml", text);
        Resources::Open(HostEnvironment{.contentFolder = content.path});  // finds the new file
    }
    /// Writes a spell effect that applies this fragment, and lasts for at least `durationSeconds`.
    void WriteEffect(const std::string& name, const std::string& fragment, int durationSeconds = 0) {
        // The tested fragment is listed first, so it is `magicFragments[0]` of the effect. The
        // second one only keeps the effect alive, which matters for fragments that work for as
        // long as their effect lasts.
        WriteTemplate(
            name, fmt::format(R"(<Object><BaseSpellEffect magicFragments="Magic, Rest"/><Object name="Magic">{}</Object>
                                   <Object name="Rest"><SpellLifeSpan durationInSeconds="{}"/></Object></Object>)",
                              fragment, durationSeconds));
    }
    /// Writes a template with these behaviours, one of which is a spell book, and adds this book to `staff`. If there
    /// is no staff, the owner gets one. If `behaviours` is empty, the staff gets the book that an earlier call has
    /// written under this name, because `Templates` does not read a file again.
    BaseSpellBook* GiveSpellBook(Object* owner, const std::string& behaviours, std::string name = {}) {
        // A fresh name is needed for each new book, since a name that was used before would bring
        // back the earlier template.
        if (name.empty()) name = "book " + std::to_string(++lastUsedNumber);
        WriteTemplate(name, "<Object>" + behaviours + "</Object>");
        // The staff takes the layer of its owner along with its place in the hierarchy.
        if (!staff) {
            Object* staffObject = Object::Create("Staff", owner);
            staffObject->layer = owner->layer;
            staff = staffObject->Add<ZemStaff>();
        }
        // This is the loaded template itself, so the new skill number replaces the one from an
        // earlier call with the same name. It is set before `AddSpell`, where books with equal
        // skills would collide.
        auto* prefab = Templates::Load("Test/" + name)->Get<BaseSpellBook>();
        // Two books with the same skill would replace each other. The numbers after BanditBuff, the last skill, are
        // free.
        prefab->UnitSkill(static_cast<UnitSkill>(static_cast<int>(UnitSkill::BanditBuff) + ++lastUsedNumber));
        // Tests must go on with the book returned here, not with the template.
        return staff->AddSpell(prefab);
    }
    // Needs a staff, so `GiveSpellBook` must come first. The cast is only started here: it moves
    // on with each frame, and the tests can step in before the spell hits.
    void Cast(BaseSpellBook* book, Object* target) {
        CastSpellInfo info;
        info.caster = staff->GetCaster();
        info.target = target;
        // The spell waits for events of this sprite's clips, so a caster with an `animationName`
        // in its book needs the Juggler collection.
        info.animator = info.caster->Child("Sprite")->Get<AnimatedSprite>();
        staff->Start(staff->CastSpell(book, info));
    }
    /// Lets the wolf cast an effect with this fragment on the target.
    void LetWolfCastAt(Object* target, const std::string& fragment, int effectSeconds = 0) {
        // The effect must exist before the book that names it is loaded.
        const std::string effectName = "trick " + std::to_string(++lastUsedNumber);
        WriteEffect(effectName, fragment, effectSeconds);
        // The wolf is the caster only if there is no staff yet or the staff is already the wolf's.
        // The book responds to the layer "Player", and its wide area of 100 leaves room for
        // targets placed some way off.
        Cast(GiveSpellBook(wolf->object,
                           R"(<MeleeSpellBook spellRespondLayer="Player" areaOfEffect="100" spellEffectPrefab="Test/)" +
                               effectName + R"("/>)"),
             target);
    }
};
}  // namespace

TEST_F(SpellKindsTest, SpellsHitAtTheEventsOfTheCastersClips) {
    struct Case {
        const char *book, *expectedHitTimes;  // the times are in seconds from the start of the cast
    };
    // The times follow from the clips. The channel lasts 2 seconds and "Throw" adds 0.5, which
    // gives 2.5. "Juggle" has its events at 0.2, 0.4 and 0.7 and ends after ten frames, at 1.0;
    // the event of "Bow" at frame 3 then makes 1.3.
    const Case CASES[] = {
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
        // The effects wait for their events in the order of this list. In the clip, "one" comes before "two". So the
        // second effect misses its event.
        {R"(<MultiAniTriggersSpellBook animationName="Juggle"><aniSpellEffects>
              <AniTriggerSpellEffects triggerName="two" spellEffect="Test/hit"/>
              <AniTriggerSpellEffects triggerName="one" spellEffect="Test/hit"/></aniSpellEffects>
            </MultiAniTriggersSpellBook>)",
         "0.4"},
    };
    for (const Case& testCase : CASES) {
        SCOPED_TRACE(testCase.book);
        BaseSpellBook* book = GiveSpellBook(knight->object, testCase.book);
        // Set here for all cases, so that the XML of the cases need not repeat it.
        book->spellRespondLayer = Layer("Enemy");
        constexpr float HIT_DELAY = 0.04f;  // the effect hits some frames after the event of the clip
        const float startTime = Time::Now();
        Cast(book, wolf->object);
        std::string hitTimes;
        // Runs for the full five seconds even after the last expected hit, so that a surplus hit
        // would appear in the text. Each hit is noted in the frame in which the count rises: one
        // seen at 0.54 becomes 0.50 and is written as "0.5".
        for (int hitCount = 0; Time::Now() < startTime + 5; world->Frame(0.02f))
            if (wolf->effectLog.HitCount() > hitCount)
                hitTimes += fmt::format("{}{:.1f}", hitCount++ == 0 ? "" : " ", Time::Now() - startTime - HIT_DELAY);
        EXPECT_EQ(hitTimes, testCase.expectedHitTimes);
        EXPECT_FALSE(staff->IsCastingSpell());
        Run(3);  // the cooldown lasts 2.5 seconds
        EXPECT_FALSE(book->isCoolDowning);
        // The loop above counts from zero, so hits left over from this case would be taken for
        // hits of the next one.
        wolf->effectLog = {};
    }
}

// Taking the book away must end both the cast and the cooldown, or the next owner would get a book
// that is still busy.
TEST_F(SpellKindsTest, ASpellBookRemovedDuringACastIsReadyForItsNextOwner) {
    BaseSpellBook* book =
        GiveSpellBook(knight->object, R"(<MeleeSpellBook spellRespondLayer="Enemy" animationName="Throw"
        spellEffectPrefab="Test/hit"/>)",
                      "blow");
    Cast(book, wolf->object);
    // The event that makes the blow hit comes at 0.5 seconds, so the cast is still under way here.
    Run(0.2f);
    staff->RemoveSpellBook(book);
    staff = nullptr;  // so that the comrade gets a staff of its own
    ASSERT_EQ(GiveSpellBook(comrade->object, "", "blow"), book) << "the same book must be reused";
    // Long enough for the blow to have landed had the cast gone on, but short of the cooldown of
    // 2.5 seconds. A cooldown left over from the knight would therefore still be seen.
    Run(2);
    EXPECT_FALSE(book->isCoolDowning);
    EXPECT_FALSE(wolf->effectLog.WasHit());
}

TEST_F(SpellKindsTest, AShotAtATargetThatHasLeftFliesToItsLastPosition) {
    content.Write("Prefabs/Weapon/Arrow.xml",
                  R"(<Object layer="Projectile"><BulletController bulletType="Arrow" bulletAnim="Hold"/><BoxCollider/>
                     <Object name="Body"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    // Finds the new file.
    Resources::Open(HostEnvironment{.contentFolder = content.path});
    Cast(GiveSpellBook(knight->object, R"(<RangeSpellBook spellRespondLayer="Enemy" animationName="Throw"
        projectileType="MoveStraight" projectileTravelSpeed="20" spellEffectPrefab="Test/hit"/>)"),
         wolf->object);
    // Must be read before the wolf is moved away, since this is where the shot should end.
    const float targetX = wolf->object->Position().x;
    // The throw is still in its clip, so the target leaves before the arrow is released at 0.5
    // seconds.
    Run(0.2f);
    wolf->object->Position(Instant::AssetHidePos);  // where enemies are that have left the battle
    // The bullet is gone from the active ones once its flight is over, so its greatest x is
    // gathered on the way.
    float furthestX = 0;
    for (int frame = 0; frame < 90; ++frame) {  // three seconds
        world->Frame(1.0f / 30);
        for (const BulletController* bullet : BulletController::activeBullets.All()) {
            furthestX = std::max(furthestX, bullet->object->Position().x);
            ASSERT_LT(std::abs(bullet->object->Position().z), 1) << "the shot must not turn to the hidden wolf";
        }
    }
    EXPECT_NEAR(furthestX, targetX, 1);
    EXPECT_FALSE(wolf->effectLog.WasHit());
}

TEST_F(SpellKindsTest, AShotFliesBetweenThePositionsWhereTheFiguresAreDrawn) {
    content.Write("Prefabs/Weapon/Arrow.xml",
                  R"(<Object layer="Projectile"><BulletController bulletType="Arrow" bulletAnim="Hold"/><BoxCollider/>
                       <Object name="Body"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    // Finds the new file.
    Resources::Open(HostEnvironment{.contentFolder = content.path});
    // In a crowd, figures are drawn beside their real positions.
    constexpr float KNIGHT_DRAW_OFFSET = -4, WOLF_DRAW_OFFSET = 6;
    // Only the drawing is shifted; `Position` still returns the real place, which is why the
    // checks below add the offsets themselves.
    knight->object->GetOrAdd<SortingOrderController>()->DrawOffset({KNIGHT_DRAW_OFFSET, 0, 0});
    wolf->object->GetOrAdd<SortingOrderController>()->DrawOffset({WOLF_DRAW_OFFSET, 0, 0});
    BaseSpellBook* spellBook =
        GiveSpellBook(knight->object, R"(<RangeSpellBook spellRespondLayer="Enemy" bulletType="Arrow"
        projectileType="MoveStraight" projectileTravelSpeed="20" spellEffectPrefab="Test/hit"/>)");
    Cast(spellBook, wolf->object);
    // The start values are the wrong way round, so that the first bullet seen replaces both.
    float minX = 100, maxX = -100;
    for (int frame = 0; frame < 120; ++frame) {
        world->Frame();
        for (const BulletController* bullet : BulletController::activeBullets.All()) {
            minX = std::min(minX, bullet->object->Position().x);
            maxX = std::max(maxX, bullet->object->Position().x);
        }
    }
    // The smallest x is the start at the knight and the largest is the end at the wolf. A shot
    // between the real positions would miss these values by 4 and 6, far more than the tolerance
    // of 0.5.
    EXPECT_NEAR(minX, knight->object->Position().x + KNIGHT_DRAW_OFFSET, 0.5f);
    EXPECT_NEAR(maxX, wolf->object->Position().x + WOLF_DRAW_OFFSET, 0.5f);
}

TEST_F(SpellKindsTest, AnAuraStartsAtOnceAndAffectsEnemiesThatEnterIt) {
    WriteTemplate("aura", R"(<Object layer="Projectile"><AuraSpell/><Body/><SphereCollider/></Object>)");
    // The aura reaches 40 around the knight, so both enemies begin outside it.
    cub->object->Position({200, 0, 0});
    wolf->object->Position({60, 0, 0});
    // There is no `Cast` in this test: with `selfCast`, receiving the book is enough to start the
    // aura.
    GiveSpellBook(
        knight->object,
        R"(<AreaSpellBook spellType="Aura" spellRespondLayer="Enemy" areaOfEffect="40" goneWithCaster="true" selfCast="true"
                              areaSpellPrefab="Test/aura" spellEffectPrefab="Test/hit"/>)");
    Run(1);
    EXPECT_EQ(wolf->effectLog.Text(), "") << "the wolf is still outside the aura";

    // The wolf stays inside for a whole second and still takes a single hit.
    wolf->object->Position({20, 0, 0});
    Run(1);
    EXPECT_EQ(wolf->effectLog.Text(), "10 in 1") << "10 damage in 1 hit";
    EXPECT_EQ(cub->effectLog.Text() + comrade->effectLog.Text(), "") << "the cub is far away, the comrade is no enemy";

    // Calls the handler for the death directly, so no damage is needed to end the knight.
    knight->OnDeadEventHandler(knight->object);
    // The cub enters only after the death, so a hit on it could come only from an aura that
    // outlived its caster.
    cub->object->Position({20, 0, 0});
    Run(1);
    EXPECT_EQ(cub->effectLog.Text(), "") << "the aura must end with its caster";
}

// A book tied to the life of its caster must follow the new owner when it changes hands, and a
// shield from the pool must not show traces of its last use.
TEST_F(SpellKindsTest, AShieldFadesWithItsPresentCasterAndIsResetInThePool) {
    WriteTemplate("shield", R"(<Object><AreaSpell pulseCount="-1" delayInSeconds="0" spellSprite="Picture"/>
                       <Object name="Picture"><AnimatedSprite collection="Juggler"/></Object></Object>)");
    auto* book = static_cast<AreaSpellBook*>(GiveSpellBook(knight->object, R"(<AreaSpellBook spellType="Shield"
        spellRespondLayer="Enemy" goneWithCaster="true" areaSpellPrefab="Test/shield"/>)",
                                                           "lent"));
    // This first cast matters: it gives the book a tie to the knight, which must be gone once the
    // comrade owns it.
    Cast(book, knight->object);
    Run(0.2f);

    // The comrade gets the spell book of the knight, and casts a shield, too.
    staff->RemoveSpellBook(book);
    staff = nullptr;  // so that the comrade gets a staff of its own
    ASSERT_EQ(GiveSpellBook(comrade->object, "", "lent"), book) << "the same book must be reused";
    Cast(book, comrade->object);
    Run(0.2f);
    // Read after the second cast, so this is the shield of the comrade.
    Object* shield = book->CurrentAreaSpell()->object;
    auto* sprite = shield->Child("Picture")->Get<AnimatedSprite>();

    // The former owner dies first, while the shield is still fully visible. In the other order,
    // the fade would already have begun and nothing could be told from it.
    knight->OnDeadEventHandler(knight->object);
    Run(0.5f);
    EXPECT_EQ(sprite->Alpha(), 1) << "the spell book no longer belongs to the knight";
    comrade->OnDeadEventHandler(comrade->object);
    Run(0.5f);
    EXPECT_LT(sprite->Alpha(), 1) << "the shield must fade when its caster has died";

    // Together with the fade above, this leaves the sprite in a used state: partly transparent and
    // at the end of a clip. Otherwise the checks below would pass without a reset.
    sprite->ShowFrame("Throw", -1);  // the last frame
    Pool::Return(shield);
    EXPECT_EQ(sprite->Alpha(), 1) << "a reused shield must be visible";
    // Getting the same object back is required, because `sprite` points into it. The alpha is
    // checked after the return, the frame only after the shield has been taken again.
    ASSERT_EQ(Pool::Take("Test/shield"), shield);
    EXPECT_EQ(sprite->CurrentFrame(), 0) << "a reused shield must start its clip again";
}

// Works without a staff or a spell book: the effect is made by hand for the wolf and handed to the
// thrower, which must hold it back until the stone lands.
TEST_F(SpellKindsTest, AProjectileThrownInAnArcActsWhenItLands) {
    WriteTemplate("stone", "<Object/>");
    auto* thrower = Object::Create("Thrower")->Add<ProjectileManager>();
    thrower->projectile = Templates::Load("Test/stone");
    BaseSpellEffect* effect =
        BaseSpellEffect::InstantiateAndInit(Templates::Load("Test/hit")->Get<BaseSpellEffect>(), wolf->object);
    int doneCount = 0;
    // Index 0 is the damage fragment, as `WriteEffect` lists it first. The count shows that it
    // reports its end exactly once. The subscription is kept in a variable so that it lasts
    // through the flight.
    const Subscription subscription =
        effect->magicFragments[0]->MagicDoneHandler.Listen([&doneCount](MagicFragment*) { ++doneCount; });
    CastSpellInfo info;
    info.caster = knight->object;
    info.target = wolf->object;
    constexpr float FLIGHT_SECONDS = 1;
    thrower->InitAndShoot(info, effect, FLIGHT_SECONDS);
    // Early in the flight of one second, so the stone is high up and the wolf must still be
    // unhurt. The next run takes the time to 1.3 seconds, past the landing.
    Run(0.3f);
    EXPECT_GT(Scene::Find("stone")->Position().z, 7) << "the stone must fly in a high arc; z points up the screen";
    EXPECT_EQ(wolf->effectLog.Text(), "");
    Run(1);
    EXPECT_EQ(wolf->effectLog.Text(), "10 in 1") << "10 damage in 1 hit";
    EXPECT_EQ(doneCount, 1);
}

// The effect ends the cooldown that is running, shortens those that begin while it lasts, and
// locks the book again when it is over.
TEST_F(SpellKindsTest, AnEffectEndsTheCooldownOfASpellBookAndShortensTheNextOnes) {
    // The name given here is the one by which the fragment below finds the book.
    BaseSpellBook* slowBook =
        GiveSpellBook(wolf->object, R"(<MeleeSpellBook spellRespondLayer="Player" coolDown="10"/>)", "slow_one");
    Cast(slowBook, knight->object);
    Run(2);
    EXPECT_TRUE(slowBook->isCoolDowning);

    constexpr int EFFECT_SECONDS = 4;
    // The staff is already the wolf's, so the new book joins the slow one on it. The knight is
    // only the target; the book that changes belongs to the wolf.
    LetWolfCastAt(knight->object, R"(<ModifySpellBookCoolDown spellBookName="slow_one"/>)", EFFECT_SECONDS);
    Run(0.2f);
    EXPECT_FALSE(slowBook->isCoolDowning);
    Cast(slowBook, knight->object);
    // Brackets the new cooldown of one second: still running after 0.8 seconds, over after 1.2.
    Run(0.8f);
    EXPECT_TRUE(slowBook->isCoolDowning);
    Run(0.4f);
    EXPECT_FALSE(slowBook->isCoolDowning) << "the cooldown lasts one second instead of ten";
    // The effect has already run for about 1.4 of its 4 seconds, so another 4 are sure to pass its
    // end.
    Run(EFFECT_SECONDS);
    EXPECT_TRUE(slowBook->isCoolDowning) << "the end of the effect must lock the spell book";
}

TEST_F(SpellKindsTest, ABlackHoleDrawsUnitsButNotTheSummoner) {
    // A curve with a single key of 1 keeps the pull even, so the way is simply 2 times 10, or 20
    // units: from 50 to 30.
    const std::string blackHoleXml =
        R"(<Blackhole duration="2" suctionPower="10"><gravityCurve><keys><Key value="1"/></keys>
                                </gravityCurve></Blackhole>)";
    // The caster stands at 0, and the units are drawn towards it.
    wolf->object->Position({0, 0, 0});
    for (Object* character : {knight->object, summoner->object}) {
        character->Position({50, 0, 0});
        LetWolfCastAt(character, blackHoleXml);
        // Twice the duration of the hole, so the first one has ended before the summoner is put in
        // the same spot.
        Run(4);
    }
    EXPECT_NEAR(knight->object->Position().x, 30, 2) << "drawn for 2 seconds at 10 world units a second";
    EXPECT_EQ(summoner->object->Position().x, 50);
}

TEST_F(SpellKindsTest, TeleportMovesTheCasterToASuitablePlace) {
    struct Case {
        const char* fragment;
        float minDistance, maxDistance;  // from the summoner, who stands at x = 200
    };
    // The first place is 30 from the summoner. The two fixed places are both 70 away, one along z
    // and one along x, so the case holds whichever is chosen. The last place is random and can
    // only be checked against bounds.
    const Case CASES[] = {
        {R"(<Teleport teleportLocation="230 0 0"/>)", 30, 30},
        {R"(<Teleport fixedTeleportLocations="200 0 70, 130 0 0"/>)", 70, 70},
        {R"(<Teleport minRandomPosRad="20" randomPosRad="40"/>)", 30, 85},
    };
    for (const Case& testCase : CASES) {
        SCOPED_TRACE(testCase.fragment);
        // Only 5 from the summoner, which is below every minimum in the list. A teleport that does
        // not happen therefore fails the case.
        wolf->object->Position({200, 0, 5});
        LetWolfCastAt(knight->object, testCase.fragment);
        Run(2);
        const float summonerDistance = distance(wolf->object->Position(), summoner->object->Position());
        EXPECT_GE(summonerDistance, testCase.minDistance - 0.01f);
        EXPECT_LE(summonerDistance, testCase.maxDistance + 0.01f);
    }
}

TEST_F(SpellKindsTest, EnemiesSpawnOthersAndCopiesOfThemselves) {
    std::vector<PassiveEnemy*> pool;
    // More enemies than the spell asks for, so that the test can also notice if too many are
    // brought in.
    for (int i = 0; i < 6; ++i) pool.push_back(CreateCharacter<PassiveEnemy>("Enemy"));
    for (PassiveEnemy* enemy : pool) {
        enemy->classType = EnemyClassType::Cursed_Bat;
        // The odd number tests the rounding: the wolf has 1000 of 2000, and half of 301 is 150.5,
        // of which 150 remains.
        enemy->enemyDetail.baseHealth = 301;
        enemy->enemyDetail.baseMana = 5;
    }
    wolf->enemyDetail.baseHealth = 2000;  // the wolf has 1000 left
    LetWolfCastAt(knight->object,
                  R"(<SpawnUnits enemyClass="Cursed_Bat" amountToSpawn="3" sameHpPercentWithCaster="true"/>)");
    Run(0.1f);
    // Begins with the summoner and grows with each enemy found, so every new position is compared
    // with all the earlier ones.
    std::vector<vec3> usedPositions{summoner->object->Position()};
    for (PassiveEnemy* enemy : pool) {
        if (!enemy->Enabled()) continue;
        EXPECT_EQ(enemy->enemyDetail.health, 150) << "half of the full health, like the caster";
        EXPECT_EQ(enemy->enemyDetail.mana, 0) << "the summoner must gain no mana for this enemy";
        for (const vec3 usedPosition : usedPositions)
            EXPECT_GE(distance(usedPosition, enemy->object->Position()), 15)
                << "too near to the summoner or to another enemy";
        usedPositions.push_back(enemy->object->Position());
    }
    // Also catches the case in which nobody appeared, where the loop above would have checked
    // nothing.
    EXPECT_EQ(usedPositions.size(), 4u) << "the summoner and three enemies";

    // Three copies and the wolf itself take the four positions.
    for (PassiveEnemy* enemy : pool) enemy->Enabled(false);
    // Four places for three copies means that the caster has to move to the remaining one.
    LetWolfCastAt(knight->object, R"(<MirrorImage enemyClass="Cursed_Bat" amountToSpawn="3"
                                spawnPositions="160 0 0, 240 0 0, 200 0 40, 200 0 -40"/>)");
    Run(0.1f);
    // The set makes it irrelevant who stands where. Two figures in the same place would count once
    // and leave fewer than four points.
    std::set<std::pair<int, int>> usedPoints{{wolf->object->Position().x, wolf->object->Position().z}};
    for (const PassiveEnemy* enemy : pool)
        if (enemy->Enabled()) usedPoints.insert({enemy->object->Position().x, enemy->object->Position().z});
    EXPECT_EQ(usedPoints, (std::set<std::pair<int, int>>{{160, 0}, {200, -40}, {200, 40}, {240, 0}}));
}

TEST_F(SpellKindsTest, ConditionsTellWhenACastIsWorthIt) {
    // The knight stands at 0. The wolf and the cub stand at these positions, and another enemy stands right behind the
    // wolf. Each shot, blow or spell would take 10 health.
    struct Case {
        const char* condition;
        float wolfX, cubX;
        float knightsHealth, wolfsHealth;
        bool shouldCast;
    };
    // Many rows come in pairs on both sides of a limit. A blow of 10 is worth it for
    // SuretyStrikeSpellCond when the wolf has 11 health, but not at 10, where an ordinary blow
    // would do. Other pairs move the cub: GroundZeroSpellCond accepts a wolf with 5 health if the
    // cub is at 28. For HeroCallSpellCond, a cub at 48 does not make up for a target at 60.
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
    PassiveEnemy* wolfsNeighbour = CreateCharacter<PassiveEnemy>("Enemy");
    // The neighbour is entered in the list of active enemies by hand, so that conditions which
    // look for other enemies can find it.
    EnemyController::activeEnemies.Add(wolfsNeighbour);
    world->Frame();
    knight->attackRadius = 50;
    knight->object->Position(vec3(0));
    for (const Case& testCase : CASES) {
        SCOPED_TRACE(fmt::format("{} {} {} {} {}", testCase.condition, testCase.wolfX, testCase.cubX,
                                 testCase.knightsHealth, testCase.wolfsHealth));
        wolf->object->Position({testCase.wolfX, 0, 0});
        wolfsNeighbour->object->Position({testCase.wolfX + 1, 0, 0});
        cub->object->Position({testCase.cubX, 0, 0});
        knight->health = testCase.knightsHealth;
        wolf->health = testCase.wolfsHealth;
        // Only this condition needs limits of its own. Its two rows show that the limit itself
        // counts: with 50, the knight casts at 50 health but not at 51.
        const std::string healthLimits =
            testCase.condition == std::string("LevelHpBasedSpellCond")
                ? R"(<unitLevelHpInfo><UnitLevelHpInfo unitLevel="1" castIfHpLowerThan="50"/></unitLevelHpInfo>)"
                : "";
        // The condition is a behaviour beside the book in the same template, and the book hands it
        // out through `CastSpellCond`.
        BaseSpellBook* book =
            GiveSpellBook(knight->object,
                          R"(<MeleeSpellBook spellRespondLayer="Enemy" areaOfEffect="30" castingRange="50"
                                        spellEffectPrefab="Test/hit"/><)" +
                              std::string(testCase.condition) + ">" + healthLimits + "</" + testCase.condition + ">");
        CastSpellInfo info;
        info.caster = knight->object;
        info.target = wolf->object;
        // Only the condition is asked and nothing is cast, so the health and positions set for the
        // case stay as they are.
        EXPECT_EQ(book->CastSpellCond()->ShouldCastSpell(info), testCase.shouldCast);
        // Each case has its own skill number, so the books would not replace each other and would
        // pile up on the staff.
        staff->RemoveSpellBook(book);
    }
}
