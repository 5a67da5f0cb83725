#include <gtest/gtest.h>

#include <map>

#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "engine/scene/Templates.h"
#include "records/DamageInfo.h"
#include "records/StatInfo.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/SpellsIdManager.h"
#include "spells/ZemStaff.h"
#include "units/PlayerController.h"

// All abilities of the library, cast among figures that only write down what is done to them. Every blow of theirs is
// worth 10, so that the figures read like the plan of the abilities.

namespace {
constexpr float BLOW = 10;
constexpr float FRAME = 1.0f / 30;

/// What has been done to somebody: "Stun +1 for 1.5 s, 18 in 1".
class Diary {
public:
    void Hit(const DamageInfo& damage) {
        total += damage.damage;
        ++hits;
    }
    void Add(const StatInfo& stat) {
        Buff& buff = buffs[stat.affectedStat];
        if (buff.value == 0) buff.from = Time::Now();
        buff.value = stat.increStatValue;
        ++open;
    }
    void Remove(const StatInfo& stat) {
        buffs[stat.affectedStat].to = Time::Now();
        --open;
    }
    std::string Text() const {
        std::string text;
        for (const auto& [stat, buff] : buffs)
            text += fmt::format("{} {:+.2g} for {:.1f} s, ", boost::describe::enum_to_string(stat, ""), buff.value,
                                buff.to - buff.from);
        if (hits > 0) text += fmt::format("{:.0f} in {}, ", total, hits);
        return text.substr(0, text.size() - std::min<std::size_t>(text.size(), 2));
    }
    int open = 0;  // buffs that nobody has taken back

private:
    struct Buff {
        float value = 0, from = 0, to = 0;
    };
    std::map<BuffType, Buff> buffs;
    float total = 0;
    int hits = 0;
};

/// A unit or an enemy without a will of its own.
template <class Unit>
class Figure : public Unit {
public:
    Diary diary;
    void ReduceHealth(const DamageInfo& damage) override { diary.Hit(damage); }
    void AddStat(const StatInfo& stat) override { diary.Add(stat); }
    void RemoveStat(const StatInfo& stat) override { diary.Remove(stat); }
    float GetCurrentHp() override { return 1000; }
    float GetMeleeWeaponDamage() override { return BLOW; }
    float GetRangeWeaponDamage() override { return BLOW; }
};
using Friend = Figure<PlayerController>;
using Foe = Figure<EnemyController>;

class SpellsTest : public testing::Test {
protected:
    std::optional<World> world;
    SpellBooksLibrary* library = nullptr;
    Friend *knight = nullptr, *comrade = nullptr;
    Foe *wolf = nullptr, *cub = nullptr;
    Ref<Object> caster;
    Ref<ZemStaff> staff;

    void SetUp() override {
        Surroundings around;
        around.content = CONTENT;
        world.emplace(around);
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        library = Templates::Load("Skills/SpellBooksLibrary")->Copy()->Get<SpellBooksLibrary>();
        GameController::gameController = Object::Create("Battle")->Add<GameController>();
        GameController::gameController->Enabled(false);
        knight = Make<Friend>("Player");
        comrade = Make<Friend>("Player");
        wolf = Make<Foe>("Enemy");
        cub = Make<Foe>("Enemy");
        for (Friend* it : {knight, comrade}) PlayerController::enabledFollowers.Join(it);
        for (Foe* it : {wolf, cub}) EnemyController::activeEnemies.Join(it);
        world->Frame();  // whoever is not called hides at first
        float x = 0;
        for (Object* it : {knight->object, comrade->object, wolf->object, cub->object}) it->Position({x += 5, 0, 0});
    }
    template <class T>
    static T* Make(const char* layer) {
        Object* object = Object::Create(layer);
        object->layer = Layer(layer);
        T* unit = object->Add<T>();
        unit->Enabled(false);
        object->GetOrAdd<BoxCollider>()->size = {10, 6, 12};
        object->Get<BoxCollider>()->Enabled(true);
        Object::Create("Sprite", object)->Add<AnimatedSprite>();
        return unit;
    }

    /// The knight, or the wolf for what enemies do, learns this and nothing else.
    CastSpellInfo Learn(const SpellBookInfo& skill) {
        const bool isOfAClass = skill.classType != PlayerClassType::Summoner;
        caster = isOfAClass ? knight->object : wolf->object;
        knight->classType = skill.classType;
        auto* figure = caster->Child("Sprite")->Get<AnimatedSprite>();
        figure->CollectionName(isOfAClass ? PlayerController::ClassNameFix(skill.classType) : "Dire Wolf");

        if (staff) staff->object->Destroy();
        Object* hand = Object::Create("Staff", caster);
        hand->layer = caster->layer;
        staff = hand->Add<ZemStaff>();
        BaseSpellBook* book = staff->AddSpell(library->GetSpellBook(skill.unitSkill));
        book->hitProbability = 100;
        const bool helps = book->spellRespondLayer == caster->layer;
        CastSpellInfo info;
        info.caster = caster;
        info.animator = figure;
        if (isOfAClass)
            info.target = helps ? comrade->object : wolf->object;
        else
            info.target = helps ? cub->object : knight->object;
        return info;
    }
    void Cast(const SpellBookInfo& skill) {
        const CastSpellInfo info = Learn(skill);
        staff->Start(staff->CastSpell(staff->SpellBooks().front(), info));
    }
    void Run(float seconds, float frame = FRAME) {
        for (const float last = Time::Now() + seconds; Time::Now() < last;) world->Frame(frame);
    }
    template <class T>
    static std::string Left() {
        std::string names;
        for (const T* it : Scene::All<T>()) names += it->object->Path() + " ";
        return names;
    }
};

/// "=" stands for the same as the one before.
struct Ability {
    UnitSkill skill;
    const char *wolf, *cub, *knight, *comrade;
};
const Ability ABILITIES[] = {
    {UnitSkill::Chivalry, "17 in 1", "", "", ""},
    {UnitSkill::SuretyStrike, "Stun +1 for 1.5 s, 18 in 1", "", "", ""},
    {UnitSkill::ShinyArmor, "Stun +1 for 2.0 s, 20 in 1", "", "Defense +0.1 for 6.0 s", "="},
    {UnitSkill::HeroCall, "Stun +1 for 2.0 s, 22 in 1", "",
     "AttackDamagePercent +0.2 for 6.0 s, Defense +0.1 for 6.0 s", "="},
    {UnitSkill::CalvaryCall, "Stun +1 for 2.0 s, 24 in 1", "Stun +1 for 2.0 s, 10 in 1",
     "AttackDamagePercent +0.2 for 6.0 s, Defense +0.1 for 6.0 s", "="},
    {UnitSkill::EnergyBurst, "9 in 1", "=", "", ""},
    {UnitSkill::FrostNova, "Frost +1 for 1.5 s, 10 in 1", "=", "", ""},
    {UnitSkill::MeditatedMind, "Frost +1 for 1.5 s, 11 in 1", "=", "", ""},
    {UnitSkill::GroundZero, "Frost +1 for 2.0 s, 12 in 1", "=", "", ""},
    {UnitSkill::GlacialSpikes, "Frost +1 for 2.0 s, 19 in 2", "=", "", ""},
    {UnitSkill::RapidFire, "", "", "CoolDownSpeedRanged -0.55 for 6.0 s", ""},
    {UnitSkill::BurstShot, "", "", "CoolDownSpeedRanged -0.6 for 6.5 s", ""},
    {UnitSkill::Farsight, "", "", "CoolDownSpeedRanged -0.65 for 7.0 s, AttackRadius +12 for 7.0 s", ""},
    {UnitSkill::ArcShot, "", "",
     "CoolDownSpeedRanged -0.65 for 7.0 s, AttackRadius +12 for 7.0 s, ForkAttack +1 for 7.0 s", ""},
    {UnitSkill::Bullseye, "", "",
     "CoolDownSpeedRanged -0.65 for 7.0 s, CriticalRate +0.3 for 7.0 s, AttackRadius +12 for 7.0 s, ForkAttack +1 for "
     "7.0 s",
     ""},
    {UnitSkill::SpeedShooter, "Accuracy -0.2 for 3.0 s, 16 in 1", "", "", ""},
    {UnitSkill::BombCluster, "Accuracy -0.3 for 4.3 s", "=", "", ""},
    {UnitSkill::SleightOfHand, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s", "=", "", ""},
    {UnitSkill::Smokescreen, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s", "=",
     "EvadeRate +0.15 for 6.3 s, EvadeRateRanged +0.15 for 6.3 s", "="},
    {UnitSkill::BladeFury, "Accuracy -0.3 for 6.3 s, CoolDownSpeed +0.3 for 6.3 s, 21 in 6", "=",
     "EvadeRate +0.15 for 6.3 s, EvadeRateRanged +0.15 for 6.3 s", "="},
    {UnitSkill::Might, "", "", "AttackDamagePercent +0.1 for 5.0 s", ""},
    {UnitSkill::BoltBash, "11 in 1", "=", "AttackDamagePercent +0.25 for 5.0 s", ""},
    {UnitSkill::SpikyArmor, "15 in 5", "=", "AttackDamagePercent +0.25 for 5.0 s", ""},
    {UnitSkill::Spin, "16 in 5", "=", "AttackDamagePercent +0.25 for 5.0 s, -5 in 2", ""},
    {UnitSkill::RaveSmash, "Stun +1 for 1.2 s, 19 in 5", "=", "AttackDamagePercent +0.3 for 5.0 s, -6 in 2", ""},
    {UnitSkill::HealingHeart, "", "", "", "-25 in 1"},
    {UnitSkill::ChainHealing, "", "", "", "-22 in 1"},
    {UnitSkill::Cure, "", "", "", "-24 in 1"},
    {UnitSkill::Bless, "", "", "", "Defense +0.1 for 6.0 s, MagicDefense +0.1 for 6.0 s, -24 in 1"},
    {UnitSkill::DivineGift, "", "", "Defense +0.1 for 7.0 s, MagicDefense +0.1 for 7.0 s, -39 in 3", "="},
    {UnitSkill::HunterSight, "Defense -0.15 for 6.0 s, 16 in 1", "", "", ""},
    {UnitSkill::CripplingTrap, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 14 in 1", "=", "", ""},
    {UnitSkill::PoisonArrow, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 22 in 5", "=", "", ""},
    {UnitSkill::BurstTrap, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 22 in 5", "=", "", ""},
    {UnitSkill::DeathTrap, "Defense -0.15 for 6.0 s, Stun +1 for 2.5 s, 29 in 5", "=", "", ""},
    {UnitSkill::Shadowmeld, "", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 2.0 s", ""},
    {UnitSkill::TriSlash, "15 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 2.0 s", ""},
    {UnitSkill::Vigilance, "18 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CriticalRate +1 for 6.0 s, IsAttackAble +0 for 3.0 s", ""},
    {UnitSkill::Frenzy, "18 in 3", "",
     "AttackDamagePercent +1 for 6.0 s, CoolDownSpeed -0.4 for 6.0 s, CoolDownSpeedRanged -0.4 for 6.0 s, CriticalRate "
     "+1 for 6.0 s, IsAttackAble +0 for 3.0 s",
     ""},
    {UnitSkill::FatalSlit, "38 in 4", "",
     "AttackDamagePercent +1 for 6.0 s, CoolDownSpeed -0.4 for 6.0 s, CoolDownSpeedRanged -0.4 for 6.0 s, CriticalRate "
     "+1 for 6.0 s, IsAttackAble +0 for 3.0 s",
     ""},
    {UnitSkill::ProtectorsWill, "", "", "Defense +0.1 for 4.0 s, MagicDefense +0.1 for 4.0 s", ""},
    {UnitSkill::Slam, "Accuracy -0.2 for 4.0 s, 11 in 1", "=", "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s",
     "="},
    {UnitSkill::Rejuvenation, "Accuracy -0.2 for 4.0 s, 12 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::SacrificialSoul, "Accuracy -0.2 for 4.0 s, 13 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::Preseverance, "Accuracy -0.2 for 4.0 s, 15 in 1", "=",
     "Defense +0.1 for 5.0 s, MagicDefense +0.1 for 5.0 s, -12 in 5", "="},
    {UnitSkill::Pyretouch, "2 in 2", "", "", ""},
    {UnitSkill::Flarewave, "16 in 4", "=", "", ""},
    {UnitSkill::Flameguard, "24 in 6", "=", "AttackDamagePercent +0.15 for 6.3 s", "="},
    {UnitSkill::EmberObelisk, "32 in 8", "=", "AttackDamagePercent +0.15 for 8.3 s", "="},
    {UnitSkill::BlazeStorm, "44 in 10", "=", "AttackDamagePercent +0.15 for 8.3 s", "="},
    {UnitSkill::IceArrows, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s", "", "", ""},
    {UnitSkill::PiercingShot, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, 14 in 1", "=", "",
     ""},
    {UnitSkill::DistantTargets, "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, 16 in 1", "=", "",
     ""},
    {UnitSkill::ArrowOfFate,
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 17 in 1", "=", "", ""},
    {UnitSkill::Arrowstorm,
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 27 in 3",
     "CoolDownSpeed +0.25 for 3.0 s, MovementSpeedPercent -0.35 for 3.0 s, Frost +1 for 1.5 s, 32 in 4", "", ""},
    {UnitSkill::Fanblades, "12 in 1", "=", "", ""},
    {UnitSkill::Fiesty, "Accuracy -0.15 for 5.0 s, Stun +1 for 2.0 s, 6 in 1", "=", "", ""},
    {UnitSkill::Allure,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.0 s, 6 in 1", "=",
     "", ""},
    {UnitSkill::VipersDance,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.0 s, 21 in 6", "=",
     "", ""},
    {UnitSkill::ConchLullaby,
     "Accuracy -0.15 for 5.0 s, Defense -0.2 for 5.0 s, MagicDefense -0.2 for 5.0 s, Stun +1 for 2.5 s, 21 in 6", "=",
     "", ""},
    {UnitSkill::SlowEffect, "", "",
     "CoolDownSpeed +0.3 for 4.0 s, CoolDownSpeedRanged +0.3 for 4.0 s, MovementSpeedPercent -0.5 for 4.0 s", ""},
    {UnitSkill::BanditBomb, "", "", "17 in 1", "14 in 1"},
    {UnitSkill::PoisonAttack, "", "", "12 in 3", ""},
    {UnitSkill::PoisonSting, "", "", "6 in 3", ""},
    {UnitSkill::ProngleSpikes, "", "", "8 in 1", "7 in 1"},
    {UnitSkill::MarshLaugh, "", "", "AttackDamagePercent -0.3 for 6.0 s", "="},
    {UnitSkill::LoonStatus1, "AttackDamagePercent +0.2 for 4.0 s, CoolDownSpeed -0.15 for 4.0 s", "", "", ""},
    {UnitSkill::LoonStatus2, "", "", "Accuracy -0.25 for 3.0 s", "="},
    {UnitSkill::TrollHeal, "", "-82 in 1", "", ""},
    {UnitSkill::TrollFireball, "", "", "27 in 1", "24 in 1"},
    {UnitSkill::MolteeAttack, "", "", "12 in 3", ""},
    {UnitSkill::MorgukHeal, "-51 in 1", "-55 in 1", "", ""},
    {UnitSkill::Blizzard, "", "",
     "CoolDownSpeed +0.25 for 4.3 s, CoolDownSpeedRanged +0.25 for 4.3 s, MovementSpeedPercent -0.4 for 4.3 s, 29 in 4",
     "CoolDownSpeed +0.25 for 4.3 s, CoolDownSpeedRanged +0.25 for 4.3 s, MovementSpeedPercent -0.4 for 4.3 s, 27 in "
     "4"},
    {UnitSkill::Repair, "", "-72 in 1", "", ""},
    {UnitSkill::Stackable, "AttackDamagePercent +0.05 for 10.0 s", "", "", ""},
    {UnitSkill::BlizzicianFrost, "", "", "Frost +1 for 1.2 s", ""},
    {UnitSkill::HotAirPoisonAttack, "", "", "28 in 4", "26 in 4"},
    {UnitSkill::BanditBuff, "",
     "AttackDamagePercent +0.25 for 12.0 s, CoolDownSpeed -0.2 for 12.0 s, MovementSpeedPercent +0.3 for 12.0 s", "",
     ""},
};
}  // namespace

TEST_F(SpellsTest, EveryAbilityDoesWhatItsBookSays) {
    const auto orSame = [](const std::string& text, const std::string& before) {
        return text == before && !text.empty() ? "=" : text;
    };
    for (const Ability& ability : ABILITIES) {
        SCOPED_TRACE(boost::describe::enum_to_string(ability.skill, ""));
        Chance::Seed(1);
        Cast(*library->GetSpellBookInfo(ability.skill));
        Run(14);
        EXPECT_EQ(wolf->diary.Text(), ability.wolf);
        EXPECT_EQ(orSame(cub->diary.Text(), wolf->diary.Text()), ability.cub);
        EXPECT_EQ(knight->diary.Text(), ability.knight);
        EXPECT_EQ(orSame(comrade->diary.Text(), knight->diary.Text()), ability.comrade);
        for (Friend* it : {knight, comrade}) it->diary = {};
        for (Foe* it : {wolf, cub}) it->diary = {};
    }
}

// Dead, sent home, or made to learn something else; early and late in the clip, and when things are in the air.
TEST_F(SpellsTest, WhoeverIsStruckDownInTheMiddleOfACastLeavesNothingBehind) {
    for (const SpellBookInfo& skill : library->spellBookInfos) {
        SCOPED_TRACE(boost::describe::enum_to_string(skill.unitSkill, ""));
        for (int i = 0; i < 9; ++i) {
            Cast(skill);
            Run(0.05f + 0.15f * static_cast<float>(i));
            if (i % 3 == 0) caster->Get<IUnitWithWeapon>()->OnDeadEventHandler(caster);
            if (i % 3 == 1) caster->Active(false);
            if (i % 3 == 2 && !staff->SpellBooks().empty()) staff->RemoveSpellBook(staff->SpellBooks().front());
            world->Frame();
            caster->Active(true);
            const bool isLastSpell = i % 3 == 0 && !staff->SpellBooks().empty() && staff->SpellBooks()[0]->castWhenDead;
            EXPECT_EQ(staff->IsCastingSpell(), isLastSpell);
        }
        Run(45, 0.1f);
        for (const Ref<BaseSpellBook>& book : staff->SpellBooks()) EXPECT_FALSE(book->isCoolDowning);
        staff->object->Destroy();
        world->Frame();
        EXPECT_EQ(Left<BaseSpellEffect>() + Left<BaseSpell>() + Left<BaseSpellBook>(), "");
        EXPECT_EQ(knight->diary.open + comrade->diary.open + wolf->diary.open + cub->diary.open, 0);
    }
}

TEST_F(SpellsTest, ABookIsOfferedWhenItIsWorthItAndItsTargetInReach) {
    const auto offers = [this](CastSpellInfo& info) { return !staff->GetReadiedSpellBooks(info, false).empty(); };

    CastSpellInfo strike = Learn(*library->GetSpellBookInfo(UnitSkill::SuretyStrike));
    EXPECT_TRUE(offers(strike));
    EXPECT_FALSE(offers(strike)) << "it looks only once a second";
    Run(1.1f);
    wolf->object->Position({30, 0, 0});
    EXPECT_FALSE(offers(strike));
    wolf->object->Position({15, 0, 0});

    // Two are a crowd, if they stay together for a while.
    CastSpellInfo nova = Learn(*library->GetSpellBookInfo(UnitSkill::FrostNova));
    EXPECT_FALSE(offers(nova));
    Run(1.1f);
    EXPECT_TRUE(offers(nova));

    // Help finds whoever needs it, wherever they stand.
    for (Friend* it : {knight, comrade}) it->characterDetail.baseHealth = it->characterDetail.health = 100;
    CastSpellInfo light = Learn(*library->GetSpellBookInfo(UnitSkill::HealingHeart));
    light.target = wolf->object;
    EXPECT_FALSE(offers(light));
    Run(1.1f);
    comrade->characterDetail.health = 50;
    comrade->object->Position({500, 0, 0});
    EXPECT_TRUE(offers(light));
    EXPECT_EQ(light.target, comrade->object);
}

TEST_F(SpellsTest, AChainJumpsToTheNearestWhoHasNotBeenHit) {
    std::vector<Friend*> row{comrade};
    for (int i = 0; i < 4; ++i) row.push_back(Make<Friend>("Player"));
    world->Frame();
    float x = -20;
    for (Friend* it : row) {
        PlayerController::enabledFollowers.Join(it);
        it->object->Position({x += 30, 0, 0});
    }
    row.back()->object->Position({250, 0, 0});
    Cast(*library->GetSpellBookInfo(UnitSkill::Bless));  // three times on
    Run(5);
    std::vector<std::string> healed;
    for (const Friend* it : row) healed.push_back(it->diary.Text().empty() ? "no" : "yes");
    EXPECT_EQ(healed, (std::vector<std::string>{"yes", "yes", "yes", "yes", "no"}));
}
