/*
 * Casts skills from a staff that is built anew for each cast, lets game time pass, and compares
 * what the four characters have logged with a table. Further tests look at the pictures and clips
 * of spells, at bullets, at the text form of the library, at summoned enemies, at interrupted
 * casts, at the conditions for a cast and at chains. The path is the same for each cast:
 * PrepareCast chooses the caster and the target and fills the staff, a coroutine on the staff
 * performs the cast, and Run moves the time forward. PrepareCast replaces the shared caster and
 * staff, so a test must fetch the spell book after that call. The logs add up over several casts
 * until a test clears them.
 */
#include "FigureTest.h"
#include "records/EnemyClassType.h"
#include "records/PlayerClassType.h"
#include "records/UnitSkill.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellBooksLibrary.h"
#include "things/BulletController.h"

// Casts all skills of `SpellBooksLibrary`. The characters only record what happens to them.

namespace {
// Fixture with two sides: knight and comrade against wolf and cub. GoogleTest builds it anew for
// each test, but within one test the characters, their positions and their logs carry over from
// one cast to the next.
class SpellsTest : public FigureTest {
protected:
    // Component of a copied template. PrepareCast takes the spell books from it, and some tests
    // walk through its list of infos directly.
    SpellBooksLibrary* library = nullptr;
    // Set by PrepareCast to the knight or the wolf. Tests read it later to place a target around
    // the caster or to interrupt the caster.
    Ref<Object> caster;
    // Empty until the first PrepareCast, and replaced by each further one. It holds a single spell
    // book, so SpellBooks().front() is the book of the current skill.
    Ref<ZemStaff> staff;

    void SetUp() override {
        CreateCharacters(CONTENT);
        library = Templates::Load("Skills/SpellBooksLibrary")->Copy()->Get<SpellBooksLibrary>();
    }

    /// Gives the knight, or the wolf for an enemy's skill, a staff with only this spell book. Returns a cast at a
    /// suitable target.
    CastSpellInfo PrepareCast(const SpellBookInfo& skill) {
        // In the library, the skills of enemies have the class Summoner.
        const bool isUnitSkill = skill.classType != PlayerClassType::Summoner;
        // The class decides who casts: Summoner means the wolf, any other class means the knight.
        caster = isUnitSkill ? knight->object : wolf->object;
        // This is also set when the wolf casts. The knight then has the class Summoner until the
        // next call.
        knight->classType = skill.classType;
        auto* sprite = caster->Child("Sprite")->Get<AnimatedSprite>();
        sprite->CollectionName(isUnitSkill ? PlayerController::ClassNameFix(skill.classType) : "Dire Wolf");

        // On the first call there is no staff yet. Later the old one must go here, because the
        // assignment below drops the fixture's only reference to it.
        if (staff) staff->object->Destroy();
        Object* staffObject = Object::Create("Staff", caster);
        staffObject->layer = caster->layer;
        staff = staffObject->Add<ZemStaff>();
        BaseSpellBook* book = staff->AddSpell(library->GetSpellBook(skill.unitSkill));
        // This is set on the book that AddSpell returned and before any cast, so the expected
        // results do not depend on the value that each skill brings along.
        book->hitProbability = 100;

        // A book whose layer is the caster's own gets the partner as its target: the comrade for
        // the knight, the cub for the wolf. With any other layer the target is the main character
        // of the other side. TrollHeal, for example, is cast by the wolf and heals the cub. The
        // caster is never chosen as its own target, though a skill may still affect it.
        const bool helpsOwnSide = book->spellRespondLayer == caster->layer;
        CastSpellInfo info;
        info.caster = caster;
        info.animator = sprite;
        if (isUnitSkill)
            info.target = helpsOwnSide ? comrade->object : wolf->object;
        else
            info.target = helpsOwnSide ? cub->object : knight->object;
        return info;
    }
    void Cast(const SpellBookInfo& skill) {
        // The order matters: PrepareCast replaces the staff, so the book must be read from the
        // staff afterwards. The cast runs as a coroutine and is not finished when this method
        // returns. The caller has to let time pass.
        const CastSpellInfo info = PrepareCast(skill);
        staff->Start(staff->CastSpell(staff->SpellBooks().front(), info));
    }
    /// Returns the paths of all objects in the scene that have a component of this class.
    template <class T>
    static std::string PathsOfRemaining() {
        // Each path ends with a space, and the result is empty if nothing is found. So the results
        // for several classes can be joined and compared with "" once, and a failure prints what
        // has remained.
        std::string paths;
        for (const T* component : Scene::All<T>()) paths += component->object->Path() + " ";
        return paths;
    }
};

/// The cooldown of a skill, and its effects on each character as `EffectLog::Text` writes them: "18 in 1" means 18
/// damage in 1 hit. Negative damage is healing. "=" means the same as on the other character of that side.
struct ExpectedResult {
    UnitSkill skill;
    // Measured from the end of the cast to the end of the cooldown, with a tolerance of 0.1
    // seconds. The casting time itself is not part of it.
    float coolDownSeconds;
    // An empty text means that the character has logged nothing. Only the cub and the comrade can
    // have "=", because only their logs are compared with those of the wolf and the knight.
    const char *wolfEffects, *cubEffects, *knightEffects, *comradeEffects;
};
// CalvaryCall shows both forms: the wolf takes 24 damage and the cub only 10, so both texts are
// written out, while knight and comrade get the same buffs and the comrade has "=". The longest
// cooldown here is 16 seconds. A row with a longer one may also need a longer Run in the test
// below.
const ExpectedResult EXPECTED_RESULTS[] = {
    {UnitSkill::Chivalry, 8, "17 in 1", "", "", ""},
    {UnitSkill::SuretyStrike, 8, "Stun +1 for 1.5 s, 18 in 1", "", "", ""},
    {UnitSkill::ShinyArmor, 8, "Stun +1 for 2.0 s, 20 in 1", "", "Defense +0.1 for 6.0 s", "="},
    {UnitSkill::HeroCall, 8, "Stun +1 for 2.0 s, 22 in 1", "",
     "AttackDamagePercent +0.2 for 6.0 s, Defense +0.1 for 6.0 s", "="},
    {UnitSkill::CalvaryCall, 8, "Stun +1 for 2.0 s, 24 in 1", "Stun +1 for 2.0 s, 10 in 1",
     "AttackDamagePercent +0.2 for 6.0 s, Defense +0.1 for 6.0 s", "="},
    {UnitSkill::EnergyBurst, 10, "9 in 1", "=", "", ""},
    {UnitSkill::FrostNova, 12, "Frost +1 for 1.5 s, 10 in 1", "=", "", ""},
    {UnitSkill::MeditatedMind, 10, "Frost +1 for 1.5 s, 11 in 1", "=", "", ""},
    {UnitSkill::GroundZero, 10, "Frost +1 for 2.0 s, 12 in 1", "=", "", ""},
    {UnitSkill::GlacialSpikes, 10, "Frost +1 for 2.0 s, 19 in 2", "=", "", ""},
    {UnitSkill::RapidFire, 10, "", "", "CoolDownSpeedRanged -0.55 for 6.0 s", ""},
    {UnitSkill::BurstShot, 10, "", "", "CoolDownSpeedRanged -0.6 for 6.5 s", ""},
    {UnitSkill::Farsight, 10, "", "", "CoolDownSpeedRanged -0.65 for 7.0 s, AttackRadius +12 for 7.0 s", ""},
    {UnitSkill::ArcShot, 10, "", "",
     "CoolDownSpeedRanged -0.65 for 7.0 s, AttackRadius +12 for 7.0 s, ForkAttack +1 for 7.0 s", ""},
    {UnitSkill::Bullseye, 10, "", "",
     "CoolDownSpeedRanged -0.65 for 7.0 s, CriticalRate +0.3 for 7.0 s, AttackRadius +12 for 7.0 s, ForkAttack +1 for "
     "7.0 s",
     ""},
    {UnitSkill::SpeedShooter, 8, "Accuracy -0.2 for 3.0 s, 16 in 1", "", "", ""},
    {UnitSkill::BombCluster, 12, "Accuracy -0.3 for 4.3 s", "=", "", ""},
    {UnitSkill::SleightOfHand, 12, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s", "=", "", ""},
    {UnitSkill::Smokescreen, 12, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s", "=",
     "EvadeRate +0.15 for 6.3 s, EvadeRateRanged +0.15 for 6.3 s", "="},
    {UnitSkill::BladeFury, 12, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s, 21 in 6", "=",
     "EvadeRate +0.15 for 6.3 s, EvadeRateRanged +0.15 for 6.3 s", "="},
    {UnitSkill::Might, 1, "", "", "AttackDamagePercent +0.1 for 5.0 s", ""},
    {UnitSkill::BoltBash, 8, "11 in 1", "=", "AttackDamagePercent +0.25 for 5.0 s", ""},
    {UnitSkill::SpikyArmor, 8, "15 in 5", "=", "AttackDamagePercent +0.25 for 5.0 s", ""},
    {UnitSkill::Spin, 8, "16 in 5", "=", "AttackDamagePercent +0.25 for 5.0 s, -5 in 2", ""},
    {UnitSkill::RaveSmash, 8, "Stun +1 for 1.2 s, 19 in 5", "=", "AttackDamagePercent +0.3 for 5.0 s, -6 in 2", ""},
    {UnitSkill::HealingHeart, 8, "", "", "", "-25 in 1"},
    {UnitSkill::ChainHealing, 8, "", "", "", "-22 in 1"},
    {UnitSkill::Cure, 8, "", "", "", "-24 in 1"},
    {UnitSkill::Bless, 8, "", "", "", "Defense +0.1 for 6.0 s, MagicDefense +0.1 for 6.0 s, -24 in 1"},
    {UnitSkill::DivineGift, 8, "", "", "Defense +0.1 for 7.0 s, MagicDefense +0.1 for 7.0 s, -39 in 3", "="},
    {UnitSkill::HunterSight, 8, "Defense -0.15 for 6.0 s, 16 in 1", "", "", ""},
    {UnitSkill::CripplingTrap, 10, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 14 in 1", "=", "", ""},
    {UnitSkill::PoisonArrow, 10, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 22 in 5", "=", "", ""},
    {UnitSkill::BurstTrap, 11, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 22 in 5", "=", "", ""},
    {UnitSkill::DeathTrap, 11, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 29 in 5", "=", "", ""},
    {UnitSkill::Shadowmeld, 9, "", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 2.0 s", ""},
    {UnitSkill::TriSlash, 9, "15 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 2.0 s", ""},
    {UnitSkill::Vigilance, 9, "18 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 3.0 s", ""},
    {UnitSkill::Frenzy, 9, "18 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CoolDownSpeed -0.4 for 6.0 s, CoolDownSpeedRanged -0.4 for 6.0 s, CriticalRate "
     "+1 for 6.0 s, IsAttackAble +0 for 3.0 s",
     ""},
    {UnitSkill::FatalSlit, 9, "38 in 4", "",
     "AttackDamagePercent +1 for 6.0 s, CoolDownSpeed -0.4 for 6.0 s, CoolDownSpeedRanged -0.4 for 6.0 s, CriticalRate "
     "+1 for 6.0 s, IsAttackAble +0 for 3.0 s",
     ""},
    {UnitSkill::ProtectorsWill, 8, "", "", "Defense +0.1 for 4.0 s, MagicDefense +0.1 for 4.0 s", ""},
    {UnitSkill::Slam, 10, "Accuracy -0.2 for 4.0 s, 11 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s", "="},
    {UnitSkill::Rejuvenation, 10, "Accuracy -0.2 for 4.0 s, 12 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::SacrificialSoul, 10, "Accuracy -0.2 for 4.0 s, 13 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::Preseverance, 10, "Accuracy -0.2 for 4.0 s, 15 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::Pyretouch, 0, "2 in 2", "", "", ""},
    {UnitSkill::Flarewave, 10, "16 in 4", "=", "", ""},
    {UnitSkill::Flameguard, 12, "24 in 6", "=", "AttackDamagePercent +0.15 for 6.3 s", "="},
    {UnitSkill::EmberObelisk, 14, "32 in 8", "=", "AttackDamagePercent +0.15 for 8.3 s", "="},
    {UnitSkill::BlazeStorm, 14, "44 in 10", "=", "AttackDamagePercent +0.15 for 8.3 s", "="},
    {UnitSkill::IceArrows, 0, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s", "", "", ""},
    {UnitSkill::PiercingShot, 9, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, 14 in 1", "=",
     "", ""},
    {UnitSkill::DistantTargets, 9, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, 16 in 1", "=",
     "", ""},
    {UnitSkill::ArrowOfFate, 9,
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 17 in 1", "=", "", ""},
    {UnitSkill::Arrowstorm, 10,
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 27 in 3",
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 32 in 4", "", ""},
    {UnitSkill::Fanblades, 7, "12 in 1", "=", "", ""},
    {UnitSkill::Fiesty, 15, "Accuracy -0.15 for 5.0 s, Stun +1 for 2.0 s, 6 in 1", "=", "", ""},
    {UnitSkill::Allure, 15,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.0 s, 6 in 1", "=",
     "", ""},
    {UnitSkill::VipersDance, 15,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.0 s, 21 in 6", "=",
     "", ""},
    {UnitSkill::ConchLullaby, 16,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.5 s, 21 in 6", "=",
     "", ""},
    {UnitSkill::SlowEffect, 2.5, "", "",
     "CoolDownSpeed +0.3 for 4.0 s, CoolDownSpeedRanged +0.3 for 4.0 s, MovementSpeedPercent -0.5 for 4.0 s", ""},
    {UnitSkill::BanditBomb, 16, "", "", "17 in 1", "14 in 1"},
    {UnitSkill::PoisonAttack, 0, "", "", "12 in 3", ""},
    {UnitSkill::PoisonSting, 0, "", "", "6 in 3", ""},
    {UnitSkill::ProngleSpikes, 10, "", "", "8 in 1", "7 in 1"},
    {UnitSkill::MarshLaugh, 12, "", "", "AttackDamagePercent -0.3 for 6.0 s", "="},
    {UnitSkill::LoonStatus1, 1, "AttackDamagePercent +0.2 for 4.0 s, CoolDownSpeed -0.15 for 4.0 s", "", "", ""},
    {UnitSkill::LoonStatus2, 2.5, "", "", "Accuracy -0.25 for 3.0 s", "="},
    {UnitSkill::TrollHeal, 12, "", "-82 in 1", "", ""},
    {UnitSkill::TrollFireball, 10, "", "", "27 in 1", "24 in 1"},
    {UnitSkill::MolteeAttack, 0, "", "", "12 in 3", ""},
    {UnitSkill::MorgukHeal, 11, "-51 in 1", "-55 in 1", "", ""},
    {UnitSkill::Blizzard, 16, "", "",
     "CoolDownSpeed +0.25 for 4.3 s, CoolDownSpeedRanged +0.25 for 4.3 s, MovementSpeedPercent -0.4 for 4.3 s, 29 in 4",
     "CoolDownSpeed +0.25 for 4.3 s, CoolDownSpeedRanged +0.25 for 4.3 s, MovementSpeedPercent -0.4 for 4.3 s, 27 in "
     "4"},
    {UnitSkill::Repair, 2.5, "", "-72 in 1", "", ""},
    {UnitSkill::Stackable, 1.5, "AttackDamagePercent +0.05 for 10.0 s", "", "", ""},
    {UnitSkill::BlizzicianFrost, 4, "", "", "Frost +1 for 1.2 s", ""},
    {UnitSkill::HotAirPoisonAttack, 14, "", "", "28 in 4", "26 in 4"},
    {UnitSkill::BanditBuff, 2.5, "",
     "AttackDamagePercent +0.25 for 12.0 s, CoolDownSpeed -0.2 for 12.0 s, MovementSpeedPercent +0.3 for 12.0 s", "",
     ""},
};
}  // namespace

TEST_F(SpellsTest, EverySkillHasItsEffectsAndItsCooldown) {
    // Two equal texts become "=", but two empty ones stay empty. So a row must use "=" wherever
    // the texts agree: if it repeats the wolf's text for the cub, the comparison fails.
    const auto equalSignIfSame = [](const std::string& text, const std::string& otherText) {
        return text == otherText && !text.empty() ? "=" : text;
    };
    for (const ExpectedResult& expected : EXPECTED_RESULTS) {
        // The loop covers all rows in a single test, so a failure needs the name of the skill to
        // be understood.
        SCOPED_TRACE(boost::describe::enum_to_string(expected.skill, ""));
        // Seeding for each row makes its random numbers independent of the rows before it. Rows
        // can be added or moved without changing the damage of the others.
        Chance::Seed(1);
        // The result is dereferenced at once, so each skill of the table must exist in the
        // library.
        const CastSpellInfo info = PrepareCast(*library->GetSpellBookInfo(expected.skill));
        const Ref<BaseSpellBook> book = staff->SpellBooks().front();
        float measuredCoolDown = 0;  // in seconds: the time of its end minus the time of its start
        // The end of the cast stores the negative time and the end of the cooldown adds its own
        // time. With 1.2 and 9.2 seconds this gives -1.2 + 9.2 = 8. If the cooldown never ends,
        // the value stays negative, which no row expects. The subscriptions refer to a local
        // variable and therefore live in the same loop body.
        const auto castSubscription =
            book->OnCastingSpellDone.Listen([&](BaseSpellBook*) { measuredCoolDown = -Time::Now(); });
        const auto coolDownSubscription =
            book->OnSpellCoolDownDone.Listen([&](BaseSpellBook*) { measuredCoolDown += Time::Now(); });
        // Cast is not used here, because the two listeners must be attached after PrepareCast has
        // made the book and before the cast begins.
        staff->Start(staff->CastSpell(book, info));
        Run(18);  // longer than any cast with its cooldown
        EXPECT_NEAR(measuredCoolDown, expected.coolDownSeconds, 0.1f);
        EXPECT_EQ(wolf->effectLog.Text(), expected.wolfEffects);
        EXPECT_EQ(equalSignIfSame(cub->effectLog.Text(), wolf->effectLog.Text()), expected.cubEffects);
        EXPECT_EQ(knight->effectLog.Text(), expected.knightEffects);
        EXPECT_EQ(equalSignIfSame(comrade->effectLog.Text(), knight->effectLog.Text()), expected.comradeEffects);
        // Without this the next row would also show the effects of this one. All effects must have
        // ended by now, since a late one would be logged for the next skill.
        for (PassiveUnit* unit : {knight, comrade}) unit->effectLog = {};
        for (PassiveEnemy* enemy : {wolf, cub}) enemy->effectLog = {};
    }
}

TEST_F(SpellsTest, SpellPicturesPointFromTheCasterToTheTarget) {
    struct SpellSprite {
        UnitSkill skill;
        // The test has no direct access to the picture of a spell, so it searches the scene for a
        // sprite with this collection.
        const char* collection;
    };
    const SpellSprite SPELL_SPRITES[] = {
        {UnitSkill::CalvaryCall, "Cavalry"}, {UnitSkill::ProngleSpikes, "Stab"}, {UnitSkill::Blizzard, "Snow Gust"}};
    // The target is on the left, on the right, and on the left again, because a reused picture could still be mirrored.
    for (const SpellSprite& expected : SPELL_SPRITES)
        for (const float targetOffset : {-5.0f, 5.0f, -5.0f}) {
            // Each direction gets a new staff and book. So a cooldown that is still running on the
            // previous book, 16 seconds for Blizzard, does not block the next cast.
            const CastSpellInfo info = PrepareCast(*library->GetSpellBookInfo(expected.skill));
            // The offset is counted from the caster, so the target is always five units away,
            // whichever side casts and wherever the last round has left the characters.
            info.target->Position(caster->Position() + vec3(targetOffset, 0, 0));
            staff->Start(staff->CastSpell(staff->SpellBooks().front(), info));
            const Sprite* shownSprite = nullptr;
            // Looks for the picture frame by frame for at most three seconds, because it may be
            // visible only briefly. The loop steps the world after its body, so one more frame
            // passes once the picture is found, and its position is read after that frame.
            for (const float endTime = Time::Now() + 3; !shownSprite && Time::Now() < endTime; world->Frame())
                for (const Sprite* sprite : Scene::All<Sprite>())
                    if (sprite->CollectionName() == expected.collection) shownSprite = sprite;
            // This must end the test, since the pointer is used right below.
            ASSERT_TRUE(shownSprite) << expected.collection << " is not shown";
            // The sprites are drawn facing left. To point right, they must be mirrored.
            const float offsetX = shownSprite->object->Position().x - caster->Position().x,
                        scaleX = shownSprite->object->WorldScale().x;
            // The signs must differ. A picture three units to the left with scale 1 gives -3, and
            // one three units to the right with scale -1 gives -3 as well. A picture exactly on
            // the caster gives 0 and fails too.
            EXPECT_LT(offsetX * scaleX, 0) << expected.collection << " points away from the target";
            // Gives the picture time to disappear, so that the next round does not find the one
            // from this round.
            Run(8);
        }
}

TEST_F(SpellsTest, RenewingABuffDoesNotRestartItsClip) {
    // Both casts below use this one staff and book. A second PrepareCast would destroy the staff
    // in between.
    const CastSpellInfo info = PrepareCast(*library->GetSpellBookInfo(UnitSkill::Might));
    // The skill Might shows the sprite "Rage" on its target.
    const auto castAndGetRageClip = [&](float seconds) -> std::string {
        staff->Start(staff->CastSpell(staff->SpellBooks().front(), info));
        Run(seconds);
        for (const AnimatedSprite* sprite : Scene::All<AnimatedSprite>())
            if (sprite->CollectionName() == "Rage" && sprite->Visible()) return sprite->CurrentClip()->name;
        // Returned if no visible sprite shows the buff, so a missing picture fails the comparison
        // with a readable text.
        return "none";
    };
    EXPECT_EQ(castAndGetRageClip(0.1f), "Start");
    // The second cast comes at 1.6 seconds: after the cooldown of one second, but well within the
    // five seconds of the buff. Its clip is read 0.1 seconds later. At that age a restarted clip
    // would still be "Start", as the first expectation shows.
    Run(1.5f);
    EXPECT_EQ(castAndGetRageClip(0.1f), "Loop");
}

TEST_F(SpellsTest, ThrownBulletsEndInFrontOfTheCharactersOnEveryFlight) {
    const vec3 start(0), end(20, 0, 0);
    constexpr float ARC_HEIGHT = 5, FLIGHT_SECONDS = 0.5f;
    // The types come from the reflected names of the enum, so a new bullet type is tested without
    // a change here.
    for (const EnumType::Name& bulletType : static_cast<const EnumType&>(TypeOf<BulletType>()).names)
        for (int flight = 0; flight < 2; ++flight) {
            // Each type flies twice, because a bullet that is used again could keep something from
            // its first flight.
            BulletController* bullet = BulletController::FireCurve(static_cast<BulletType>(bulletType.number), start,
                                                                   end, ARC_HEIGHT, FLIGHT_SECONDS);
            Run(0.4f);  // the bullet is still in the air
            EXPECT_EQ(bullet->bodyAnim()->SortingOrder(), bullet->endSortingOrder)
                << bulletType.name << " in flight " << flight;
            // The flight has only 0.1 seconds left, so the bullet has long landed before the next
            // one is fired.
            Run(4);
        }
}

TEST_F(SpellsTest, TheLibraryCanBeWrittenAsTextAndReadBack) {
    const std::string text = SpellBookInfo::Serialize(library->spellBookInfos);
    const std::vector<SpellBookInfo> readInfos = SpellBookInfo::BatchDeserialize(text);
    // The sizes come first, because the element with index 1 is read below. Equal texts alone
    // would not reveal a value that is lost in both of them, so one skill is also compared
    // directly.
    EXPECT_EQ(readInfos.size(), library->spellBookInfos.size());
    EXPECT_EQ(SpellBookInfo::Serialize(readInfos), text);
    EXPECT_EQ(readInfos[1].unitSkill, library->spellBookInfos[1].unitSkill);
}

TEST_F(SpellsTest, ADarkwalkerSummonsTwoBats) {
    std::vector<PassiveEnemy*> bats;  // wait in their pool
    // One bat more than the skill needs, so that the count of two comes from the skill and not
    // from an empty pool.
    for (int i = 0; i < 3; ++i)
        bats.emplace_back(CreateCharacter<PassiveEnemy>("Enemy"))->classType = EnemyClassType::Cursed_Bat;
    Cast(*library->GetSpellBookInfo(UnitSkill::SummonBats));
    Run(2);
    EXPECT_EQ(std::ranges::count_if(bats, [](const PassiveEnemy* bat) { return bat->Enabled(); }), 2);
    const BaseSpellBook* spellBook = staff->SpellBooks().front();
    // The cooldown must be running before the reset is tested. Otherwise the last expectation
    // would hold without any reset.
    EXPECT_TRUE(spellBook->isCoolDowning);
    wolf->EnabledEventHandler(wolf->object);  // as when the wolf is spawned again
    EXPECT_FALSE(spellBook->isCoolDowning) << "the next life starts without a cooldown";
}

// Interrupts each cast at nine moments: in turn by the death of the caster, by disabling the caster, and by removing
// its spell book.
TEST_F(SpellsTest, AnInterruptedCastLeavesNothingBehind) {
    for (const SpellBookInfo& skill : library->spellBookInfos) {
        SCOPED_TRACE(boost::describe::enum_to_string(skill.unitSkill, ""));
        // The moments lie 0.15 seconds apart, from 0.05 to 1.25 seconds after the start. Each way
        // to interrupt gets an early, a middle and a late one: death comes at 0.05, 0.5 and 0.95
        // seconds.
        for (int interruption = 0; interruption < 9; ++interruption) {
            const bool killsCaster = interruption % 3 == 0, disablesCaster = interruption % 3 == 1,
                       removesBook = interruption % 3 == 2;
            Cast(skill);
            Run(0.05f + 0.15f * static_cast<float>(interruption));
            // The handler is called directly, through the interface that knight and wolf share. No
            // damage is needed, and the character can be used again in the next round.
            if (killsCaster) caster->Get<IUnitWithWeapon>()->OnDeadEventHandler(caster);
            if (disablesCaster) caster->Active(false);
            if (removesBook && !staff->SpellBooks().empty()) staff->RemoveSpellBook(staff->SpellBooks().front());
            // The interruption gets one frame to take effect. Then the caster is switched on
            // again, because the next round needs an active one.
            world->Frame();
            caster->Active(true);
            // Some spells are cast when their owner dies.
            const bool isCastingLastSpell =
                killsCaster && !staff->SpellBooks().empty() && staff->SpellBooks()[0]->castWhenDead;
            // After an interruption the staff must be idle. The one exception is a caster that
            // died while its staff still had a book with castWhenDead.
            EXPECT_EQ(staff->IsCastingSpell(), isCastingLastSpell);
        }

        Run(45, /*frameSeconds=*/0.1f);  // until all effects and cooldowns have ended
        for (const Ref<BaseSpellBook>& book : staff->SpellBooks()) EXPECT_FALSE(book->isCoolDowning);
        // The staff goes first, so that its own books would also count as leftovers. The frame
        // after it gives the destruction time to complete.
        staff->object->Destroy();
        world->Frame();
        EXPECT_EQ(
            PathsOfRemaining<BaseSpellEffect>() + PathsOfRemaining<BaseSpell>() + PathsOfRemaining<BaseSpellBook>(),
            "");
        // Each buff that was added to one of the four characters must have been removed again,
        // also when the cast that added it was interrupted.
        EXPECT_EQ(knight->effectLog.activeBuffCount + comrade->effectLog.activeBuffCount +
                      wolf->effectLog.activeBuffCount + cub->effectLog.activeBuffCount,
                  0);
    }
}

TEST_F(SpellsTest, ASpellBookIsReadyWhenItsConditionHoldsAndItsTargetIsInRange) {
    // The info is passed by reference, because the search may change it: the healing spell below
    // writes the target it has found. The staff has one book, so a list that is not empty means
    // that this book is ready.
    const auto isReady = [this](CastSpellInfo& info) {
        return !staff->GetReadiedSpellBooks(info, /*isTargetOptional=*/false).empty();
    };

    CastSpellInfo strike = PrepareCast(*library->GetSpellBookInfo(UnitSkill::SuretyStrike));
    EXPECT_TRUE(isReady(strike));
    EXPECT_FALSE(isReady(strike)) << "the condition is checked only once a second";
    // More than a second must pass, or the next call would be false because of the limited checks
    // and would say nothing about the range.
    Run(1.1f);
    wolf->object->Position({30, 0, 0});
    EXPECT_FALSE(isReady(strike)) << "the wolf is out of range";
    wolf->object->Position({15, 0, 0});

    // Two enemies are enough for an area spell, if they stay together for a second.
    CastSpellInfo nova = PrepareCast(*library->GetSpellBookInfo(UnitSkill::FrostNova));
    EXPECT_FALSE(isReady(nova));
    Run(1.1f);
    EXPECT_TRUE(isReady(nova));

    // A healing spell finds the unit that needs healing, at any distance.
    for (PassiveUnit* unit : {knight, comrade}) unit->characterDetail.baseHealth = unit->characterDetail.health = 100;
    CastSpellInfo healing = PrepareCast(*library->GetSpellBookInfo(UnitSkill::HealingHeart));
    // Starts with a wrong target on purpose. The last expectation then proves that the spell has
    // replaced it.
    healing.target = wolf->object;
    EXPECT_FALSE(isReady(healing)) << "all units have their full health";
    Run(1.1f);
    comrade->characterDetail.health = 50;
    // Far beyond the 30 units at which the strike was refused.
    comrade->object->Position({500, 0, 0});
    EXPECT_TRUE(isReady(healing));
    EXPECT_EQ(healing.target, comrade->object);
}

TEST_F(SpellsTest, AChainJumpsToTheNearestTargetThatWasNotHitYet) {
    std::vector<PassiveUnit*> units{comrade};
    for (int i = 0; i < 4; ++i) units.push_back(CreateCharacter<PassiveUnit>("Player"));
    world->Frame();
    // The units stand at 10, 40, 70, 100 and 130, and the last is then moved to 250. From 40, the
    // units at 10 and 70 are equally near, so the chain goes on only if it skips the comrade, who
    // is healed already.
    float x = -20;
    for (PassiveUnit* unit : units) {
        PlayerController::enabledFollowers.Add(unit);
        unit->object->Position({x += 30, 0, 0});
    }
    units.back()->object->Position({250, 0, 0});
    Cast(*library->GetSpellBookInfo(UnitSkill::Bless));  // heals the comrade, then jumps three times
    Run(5);
    std::vector<std::string> isHealed;
    for (const PassiveUnit* unit : units) isHealed.push_back(unit->effectLog.Text().empty() ? "no" : "yes");
    // One cast and three jumps reach four units. If the chain went back to a healed unit, one of
    // the first four would be left out.
    EXPECT_EQ(isHealed, (std::vector<std::string>{"yes", "yes", "yes", "yes", "no"}));
}
