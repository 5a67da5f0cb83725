#include <gtest/gtest.h>

#include <map>
#include <set>

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "core/BoughtUpgrades.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/EnemySpawn.h"
#include "records/PlayerClassType.h"
#include "records/StatInfo.h"
#include "records/UnitData.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/SpellsIdManager.h"
#include "spells/ZemStaff.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

// All classes that learn abilities, in real fights. They cast when their cast conditions are met.

namespace {
using Team = std::vector<PlayerClassType>;
const Team TEAMS[] = {{PlayerClassType::Knight, PlayerClassType::Archer, PlayerClassType::Magician,
                       PlayerClassType::Berserker, PlayerClassType::Cleric, PlayerClassType::Dancer},
                      {PlayerClassType::Paladin, PlayerClassType::Rogue, PlayerClassType::Hunter,
                       PlayerClassType::Assassin, PlayerClassType::Wizard, PlayerClassType::Sentinel}};
constexpr int HEALTH = 100000;  // high enough that no character dies unless the test kills it
constexpr int TOP_LEVEL = 5;
constexpr int BANDITS = 8;

class AbilitiesTest : public testing::Test {
protected:
    std::optional<World> world;

    void SetUp() override {
        Log::Quiet(true);
        world.emplace(HostEnvironment{.contentFolder = CONTENT});
        Chance::Seed(1);
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        Templates::Load("Skills/SpellBooksLibrary")->Copy();
        Object::Create("Root")->Add<MainController>();
        BuyUpgrades();
        MainController::NextStageName("Level 5");
        Object::Create("Battle")->Add<GameController>()->Init();
        for (const Team& team : TEAMS)
            for (const PlayerClassType type : team) GameController::AddAsset("Player/", ToText(type));
        GameController::AddAsset("Player/", "Knight");  // a second one
        GameController::AddAsset("Enemy/", "Bandit", BANDITS);
        for (int frame = 0; frame < 600 && !GameController::GameLoaded(); ++frame) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();
        world->Run(5);
        GameController::GameState(GameController::State::Ready);
        GameController::GameState(GameController::State::Start);
        SummonerController::StayInBattle({.mode = PathPoint::StayInBattleCondition::Mode::ByTime, .stayTime = 1e6f});
    }

    virtual void BuyUpgrades() {}

    static PlayerController* Unit(PlayerClassType type) {
        for (PlayerController* unit : PlayerController::followers.All())
            if (unit->classType == type) return unit;
        return nullptr;
    }
    static void Summon(PlayerClassType type) {
        const auto isFree = [](const auto& slot) { return !slot->isTaken; };
        if (std::ranges::none_of(SummonerController::GetSummonSlots(), isFree)) SummonerController::AddNewSummonSlot(1);
        const auto free = std::ranges::find_if(SummonerController::GetSummonSlots(), isFree);
        PlayerController::ManualSummonFollower(type, free->get());
    }
    /// Clears the battlefield, summons the team and spawns bandits in front of it. All have very high health.
    static void Meet(const Team& team) {
        ClearField();
        for (const PlayerClassType type : team) Summon(type);
        auto bandits = std::make_shared<EnemySpawn>();
        bandits->name = bandits->id = "Bandits";
        bandits->spawnMode = EnemySpawnMode::Blockage;
        bandits->arrangement = EnemySpawn::Arrangement::Auto;
        bandits->multipleSpawns = {{EnemyClassType::Bandit, BANDITS}};
        const vec3 ahead = SummonerController::summoner->object->Position() + vec3(50, 0, 0);
        for (EnemyController* enemy : PathPointController::SpawnEnemy(bandits, ahead, true))
            enemy->enemyDetail.baseHealth = enemy->enemyDetail.health = HEALTH;
        Strengthen();
    }
    static void ClearField() {
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) enemy->Enabled(false);
        for (PlayerController* unit : PlayerController::followers.All()) unit->Enabled(false);
    }
    static void Strengthen() {
        for (PlayerController* unit : PlayerController::EnabledPlayers())
            unit->characterDetail.baseHealth = unit->characterDetail.health = HEALTH;
    }
    /// Runs until the set of names is empty, for at most 120 seconds. Returns the names that are left.
    std::string WaitFor(const std::set<std::string>& names) {
        for (int seconds = 0; seconds < 120 && !names.empty(); ++seconds) world->Run(1);
        std::string left;
        for (const std::string& name : names) left += name + " ";
        return left;
    }
    template <class T>
    static std::string Left(bool (*counts)(const T&)) {
        std::string names;
        for (const T* it : Scene::All<T>())
            if (counts(*it)) names += it->object->Path() + " ";
        return names;
    }
};
}  // namespace

TEST_F(AbilitiesTest, EveryClassCastsAtEveryLevel) {
    for (const Team& team : TEAMS) {
        Meet(team);
        for (int level = 1; level <= TOP_LEVEL; ++level) {
            std::set<std::string> silent;
            std::vector<Subscription> heard;
            for (const PlayerClassType type : team) {
                Unit(type)->LevelUpStatic(level);
                for (const Ref<BaseSpellBook>& book : Unit(type)->PlayerStaff()->SpellBooks()) {
                    silent.insert(book->object->name);
                    heard.push_back(
                        book->OnCastingSpell.Listen([&](BaseSpellBook* it) { silent.erase(it->object->name); }));
                }
            }
            Strengthen();
            Unit(team.front())->characterDetail.health = HEALTH / 4;  // gives the healer a reason to cast
            EXPECT_EQ(WaitFor(silent), "") << "at level " << level;
        }
    }
}

TEST_F(AbilitiesTest, ADamagedUnitContinuesItsCastWithoutAHurtClip) {
    for (Team team : TEAMS) {
        if (team.front() == PlayerClassType::Knight) team.push_back(PlayerClassType::Knight);
        Meet(team);
        EnemyController* bandit = EnemyController::enabledEnemies.First();
        std::map<const PlayerController*, int> stood;  // frames in which the unit's clip has not played
        int casts = 0;
        for (int frame = 0; frame < 60 * 30; ++frame) {
            world->Frame();
            for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
                if (!unit->IsCastingSpell()) {
                    stood[unit] = 0;
                    continue;
                }
                ++casts;
                unit->DecrementHealth(1, bandit, false, "Hit", false);
                for (const std::string& clip : unit->hurtAnims)
                    ASSERT_FALSE(unit->Sprite()->IsPlaying(clip)) << unit->ClassName();
                stood[unit] = unit->Sprite()->IsPlaying() ? 0 : stood[unit] + 1;
                ASSERT_LT(stood[unit], 10) << unit->ClassName() << " stands frozen";
            }
        }
        EXPECT_GT(casts, 0);
    }
}

TEST_F(AbilitiesTest, CastersFaceThePositionWhereTheirTargetIsDrawn) {
    int casts = 0;
    for (const Team& team : TEAMS) {
        Meet(team);
        std::set<const PlayerController*> casting;
        for (int frame = 0; frame < 60 * 30; ++frame) {
            world->Frame();
            FigureSpacing::SpreadFigures();
            for (const PlayerController* unit : PlayerController::enabledFollowers.All()) {
                if (!unit->IsCastingSpell()) casting.erase(unit);
                if (!unit->IsCastingSpell() || !casting.insert(unit).second || !unit->CurEnemy()) continue;
                const float way =
                    FigureSpacing::PointToFace(unit->object, unit->CurEnemy()->object).x - unit->object->Position().x;
                if (std::abs(way) < 1) continue;
                EXPECT_EQ(unit->CurrentDirection(), way > 0 ? 1 : -1) << unit->ClassName();
                ++casts;
            }
        }
    }
    EXPECT_GT(casts, 0);
}

// The units are stunned, killed, dismissed and summoned again at random moments.
TEST_F(AbilitiesTest, InterruptedUnitsLeaveNothingBehindAndFightOn) {
    const StatInfo stun{BuffType::Stun, 1};
    for (const Team& team : TEAMS) {
        Meet(team);
        for (int i = 0; i < 80; ++i) {
            world->Run(Chance::Between(0.1f, 0.8f));
            PlayerController* unit = Unit(team[Chance::IntBelow(0, static_cast<int>(team.size()))]);
            if (!unit->Enabled()) {
                Summon(unit->classType);
                unit->LevelUpStatic(Chance::IntBelow(1, TOP_LEVEL + 1));
                continue;
            }
            const int harm = Chance::IntBelow(0, 3);
            if (harm == 0) {
                unit->AddStat(stun);
                unit->CallLater([unit, stun] { unit->RemoveStat(stun); }, 1);
            } else if (harm == 1) {
                unit->DisableFollower();
            } else {
                unit->DecrementHealth(2 * HEALTH);
            }
            EnemyController* bandit = EnemyController::enabledEnemies.First();
            if (harm == 2 && bandit) bandit->DecrementHealth(2 * HEALTH, nullptr, false, "");
        }

        ClearField();
        world->Run(35);  // the last spells keep their books in use for a while
        EXPECT_EQ(Left<BaseSpellEffect>([](const BaseSpellEffect&) { return true; }), "");
        EXPECT_EQ(Left<BaseSpell>([](const BaseSpell&) { return true; }), "");
        EXPECT_EQ(Left<BaseSpellBook>([](const BaseSpellBook& book) {  // enemies keep their spell books
                      return book.isCoolDowning || !book.object->GetAbove<EnemyController>();
                  }),
                  "");

        Meet(team);
        std::set<std::string> idle;
        std::vector<Subscription> heard;
        for (const PlayerClassType type : team) {
            PlayerController* unit = Unit(type);
            EXPECT_EQ(unit->Sprite()->Color(), Color()) << unit->ClassName();
            EXPECT_TRUE(unit->life.buffs.empty()) << unit->ClassName();
            idle.insert(unit->ClassName());
            heard.push_back(unit->AttackOpponentEventHandler.Listen(
                [&idle, name = unit->ClassName()](Object*, Object*) { idle.erase(name); }));
        }
        EXPECT_EQ(WaitFor(idle), "");
    }
}

namespace {
/// Only two upgrades are bought. The test makes them change the duration of debuffs and the cooldown of skills.
class BoughtUpgradesTest : public AbilitiesTest {
protected:
    void BuyUpgrades() override {
        auto& sold = MainController::UnitData()->upgradeDatas;
        sold[2].upgrades = {{.type = UpgradeType::DebuffDuration}};
        sold[12].upgrades = {{.type = UpgradeType::SkillCoolDown}};
        BoughtUpgrades::isActivated = [](UpgradeItem item) {
            return item == UpgradeItem::WARRIOR_3 || item == UpgradeItem::MAGIC_3;
        };
    }
    ~BoughtUpgradesTest() override { BoughtUpgrades::isActivated = nullptr; }
};
}  // namespace

TEST_F(BoughtUpgradesTest, ChangeTheDurationOfDebuffsAndTheCooldownOfSkills) {
    Meet({PlayerClassType::Knight, PlayerClassType::Archer});
    for (const auto& [type, slowFor] : {std::pair(PlayerClassType::Knight, 2), {PlayerClassType::Archer, 4}}) {
        PlayerController* unit = Unit(type);
        const Ref<BaseSpellBook> book = unit->PlayerStaff()->SpellBooks().front();
        world->Run(15);
        EXPECT_FLOAT_EQ(book->CoolDown(), 0.8f * book->coolDown) << unit->ClassName();

        const auto* slow = Templates::Load("Skills/Effects/NPC/slow_effect")->Get<BaseSpellEffect>();
        BaseSpellEffect* effect = BaseSpellEffect::InstantiateAndInit(slow, unit->object);
        CastSpellInfo info;
        info.target = unit->object;
        const float begun = Time::Now();
        effect->Start(effect->Activate(info));
        while (std::ranges::count(unit->life.buffs, BuffType::MovementSpeedPercent, &StatInfo::affectedStat) > 0)
            world->Frame();
        EXPECT_NEAR(Time::Now() - begun, slowFor, 0.1f) << unit->ClassName();
    }
}
