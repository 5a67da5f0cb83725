#include <gtest/gtest.h>

#include <map>
#include <set>

#include "battlefield/FigureSpacing.h"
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
constexpr int HUGE_HEALTH = 100000;  // high enough that no character dies unless the test kills it
constexpr int HIGHEST_LEVEL = 5;
constexpr int BANDIT_COUNT = 8;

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
        GameController::AddAsset("Enemy/", "Bandit", BANDIT_COUNT);
        for (int frame = 0; frame < 600 && !GameController::GameLoaded(); ++frame) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();
        world->Run(5);
        GameController::GameState(GameController::State::Ready);
        GameController::GameState(GameController::State::Start);
        SummonerController::StayInBattle({.mode = PathPoint::StayInBattleCondition::Mode::ByTime, .stayTime = 1e6f});
    }

    virtual void BuyUpgrades() {}

    static PlayerController* FindUnit(PlayerClassType type) {
        for (PlayerController* unit : PlayerController::followers.All())
            if (unit->classType == type) return unit;
        return nullptr;
    }
    static void Summon(PlayerClassType type) {
        const auto isFree = [](const auto& slot) { return !slot->isTaken; };
        if (std::ranges::none_of(SummonerController::GetSummonSlots(), isFree)) SummonerController::AddNewSummonSlot(1);
        const auto freeSlot = std::ranges::find_if(SummonerController::GetSummonSlots(), isFree);
        PlayerController::ManualSummonFollower(type, freeSlot->get());
    }
    /// Clears the battlefield, summons the team and spawns bandits in front of it. All have very high health.
    static void StartFight(const Team& team) {
        ClearField();
        for (const PlayerClassType type : team) Summon(type);
        auto bandits = std::make_shared<EnemySpawn>();
        bandits->name = bandits->id = "Bandits";
        bandits->spawnMode = EnemySpawnMode::Blockage;
        bandits->arrangement = EnemySpawn::Arrangement::Auto;
        bandits->multipleSpawns = {{EnemyClassType::Bandit, BANDIT_COUNT}};
        const vec3 ahead = SummonerController::summoner->object->Position() + vec3(50, 0, 0);
        for (EnemyController* enemy : PathPointController::SpawnEnemy(bandits, ahead, true))
            enemy->enemyDetail.baseHealth = enemy->enemyDetail.health = HUGE_HEALTH;
        GiveUnitsHugeHealth();
    }
    static void ClearField() {
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) enemy->Enabled(false);
        for (PlayerController* unit : PlayerController::followers.All()) unit->Enabled(false);
    }
    static void GiveUnitsHugeHealth() {
        for (PlayerController* unit : PlayerController::EnabledPlayers())
            unit->characterDetail.baseHealth = unit->characterDetail.health = HUGE_HEALTH;
    }
    /// Runs until listeners have removed all names from the set, or for 120 seconds. Returns the names that remain.
    std::string WaitUntilEmpty(const std::set<std::string>& pendingNames) {
        for (int seconds = 0; seconds < 120 && !pendingNames.empty(); ++seconds) world->Run(1);
        std::string remainingNames;
        for (const std::string& name : pendingNames) remainingNames += name + " ";
        return remainingNames;
    }
    /// Returns the paths of all components that should be gone.
    template <class T>
    static std::string FindLeftovers(bool (*isLeftover)(const T&)) {
        std::string paths;
        for (const T* component : Scene::All<T>())
            if (isLeftover(*component)) paths += component->object->Path() + " ";
        return paths;
    }
};
}  // namespace

TEST_F(AbilitiesTest, EveryClassCastsAtEveryLevel) {
    for (const Team& team : TEAMS) {
        StartFight(team);
        for (int level = 1; level <= HIGHEST_LEVEL; ++level) {
            std::set<std::string> booksWithoutCast;
            std::vector<Subscription> subscriptions;
            for (const PlayerClassType type : team) {
                FindUnit(type)->LevelUpStatic(level);
                for (const Ref<BaseSpellBook>& book : FindUnit(type)->PlayerStaff()->SpellBooks()) {
                    booksWithoutCast.insert(book->object->name);
                    subscriptions.push_back(book->OnCastingSpell.Listen(
                        [&](BaseSpellBook* castBook) { booksWithoutCast.erase(castBook->object->name); }));
                }
            }
            GiveUnitsHugeHealth();
            FindUnit(team.front())->characterDetail.health = HUGE_HEALTH / 4;  // gives the healer a reason to cast
            EXPECT_EQ(WaitUntilEmpty(booksWithoutCast), "") << "at level " << level;
        }
    }
}

TEST_F(AbilitiesTest, ADamagedUnitContinuesItsCastWithoutAHurtClip) {
    for (Team team : TEAMS) {
        if (team.front() == PlayerClassType::Knight) team.push_back(PlayerClassType::Knight);
        StartFight(team);
        EnemyController* bandit = EnemyController::enabledEnemies.First();
        std::map<const PlayerController*, int> stoppedFrameCounts;  // frames in which the unit's clip has not played
        int castFrameCount = 0;
        for (int frame = 0; frame < 60 * 30; ++frame) {  // 30 seconds
            world->Frame();
            for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
                if (!unit->IsCastingSpell()) {
                    stoppedFrameCounts[unit] = 0;
                    continue;
                }
                ++castFrameCount;
                unit->DecrementHealth(1, bandit, false, "Hit", false);
                for (const std::string& clip : unit->hurtAnims)
                    ASSERT_FALSE(unit->Sprite()->IsPlaying(clip)) << unit->ClassName();
                stoppedFrameCounts[unit] = unit->Sprite()->IsPlaying() ? 0 : stoppedFrameCounts[unit] + 1;
                ASSERT_LT(stoppedFrameCounts[unit], 10) << unit->ClassName() << " stands frozen";
            }
        }
        EXPECT_GT(castFrameCount, 0);
    }
}

TEST_F(AbilitiesTest, CastersFaceThePositionWhereTheirTargetIsDrawn) {
    int castCount = 0;
    for (const Team& team : TEAMS) {
        StartFight(team);
        std::set<const PlayerController*> castingUnits;
        for (int frame = 0; frame < 60 * 30; ++frame) {  // 30 seconds
            world->Frame();
            FigureSpacing::SpreadFigures();
            for (const PlayerController* unit : PlayerController::enabledFollowers.All()) {
                if (!unit->IsCastingSpell()) castingUnits.erase(unit);
                if (!unit->IsCastingSpell() || !castingUnits.insert(unit).second || !unit->CurEnemy()) continue;
                const float offsetToTarget =
                    FigureSpacing::PointToFace(unit->object, unit->CurEnemy()->object).x - unit->object->Position().x;
                if (std::abs(offsetToTarget) < 1) continue;
                EXPECT_EQ(unit->CurrentDirection(), offsetToTarget > 0 ? 1 : -1) << unit->ClassName();
                ++castCount;
            }
        }
    }
    EXPECT_GT(castCount, 0);
}

// The units are stunned, killed, dismissed and summoned again at random moments.
TEST_F(AbilitiesTest, InterruptedUnitsLeaveNothingBehindAndFightOn) {
    const StatInfo stun{BuffType::Stun, 1};
    for (const Team& team : TEAMS) {
        StartFight(team);
        for (int i = 0; i < 80; ++i) {
            world->Run(Chance::Between(0.1f, 0.8f));
            PlayerController* unit = FindUnit(team[Chance::IntBelow(0, static_cast<int>(team.size()))]);
            if (!unit->Enabled()) {
                Summon(unit->classType);
                unit->LevelUpStatic(Chance::IntBelow(1, HIGHEST_LEVEL + 1));
                continue;
            }
            const int interruption = Chance::IntBelow(0, 3);  // 0: stun, 1: dismissal, 2: death
            if (interruption == 0) {
                unit->AddStat(stun);
                unit->CallLater([unit, stun] { unit->RemoveStat(stun); }, 1);
            } else if (interruption == 1) {
                unit->DisableFollower();
            } else {
                unit->DecrementHealth(2 * HUGE_HEALTH);
            }
            EnemyController* bandit = EnemyController::enabledEnemies.First();
            if (interruption == 2 && bandit) bandit->DecrementHealth(2 * HUGE_HEALTH, nullptr, false, "");
        }

        ClearField();
        world->Run(35);  // the last spells keep their books in use for a while
        EXPECT_EQ(FindLeftovers<BaseSpellEffect>([](const BaseSpellEffect&) { return true; }), "");
        EXPECT_EQ(FindLeftovers<BaseSpell>([](const BaseSpell&) { return true; }), "");
        EXPECT_EQ(FindLeftovers<BaseSpellBook>([](const BaseSpellBook& book) {  // enemies keep their spell books
                      return book.isCoolDowning || !book.object->GetAbove<EnemyController>();
                  }),
                  "");

        StartFight(team);
        std::set<std::string> unitsWithoutAttack;
        std::vector<Subscription> subscriptions;
        for (const PlayerClassType type : team) {
            PlayerController* unit = FindUnit(type);
            EXPECT_EQ(unit->Sprite()->Color(), Color()) << unit->ClassName();
            EXPECT_TRUE(unit->life.buffs.empty()) << unit->ClassName();
            unitsWithoutAttack.insert(unit->ClassName());
            subscriptions.push_back(unit->AttackOpponentEventHandler.Listen(
                [&unitsWithoutAttack, name = unit->ClassName()](Object*, Object*) { unitsWithoutAttack.erase(name); }));
        }
        EXPECT_EQ(WaitUntilEmpty(unitsWithoutAttack), "");
    }
}

namespace {
/// Only two upgrades are bought. The test makes them change the duration of debuffs and the cooldown of skills.
class BoughtUpgradesTest : public AbilitiesTest {
protected:
    void BuyUpgrades() override {
        auto& unitUpgrades = MainController::UnitData()->upgradeDatas;
        unitUpgrades[2].upgrades = {{.type = UpgradeType::DebuffDuration}};
        unitUpgrades[12].upgrades = {{.type = UpgradeType::SkillCoolDown}};
        BoughtUpgrades::isActivated = [](UpgradeItem item) {
            return item == UpgradeItem::WARRIOR_3 || item == UpgradeItem::MAGIC_3;
        };
    }
    ~BoughtUpgradesTest() override { BoughtUpgrades::isActivated = nullptr; }
};
}  // namespace

TEST_F(BoughtUpgradesTest, ChangeTheDurationOfDebuffsAndTheCooldownOfSkills) {
    StartFight({PlayerClassType::Knight, PlayerClassType::Archer});
    // The effect below lasts 4 seconds. The upgrade of the Warriors halves this for the Knight.
    for (const auto& [type, slowSeconds] : {std::pair(PlayerClassType::Knight, 2), {PlayerClassType::Archer, 4}}) {
        PlayerController* unit = FindUnit(type);
        const Ref<BaseSpellBook> book = unit->PlayerStaff()->SpellBooks().front();
        world->Run(15);
        EXPECT_FLOAT_EQ(book->CoolDown(), 0.8f * book->coolDown) << unit->ClassName();

        const auto* slowTemplate = Templates::Load("Skills/Effects/NPC/slow_effect")->Get<BaseSpellEffect>();
        BaseSpellEffect* slowEffect = BaseSpellEffect::InstantiateAndInit(slowTemplate, unit->object);
        CastSpellInfo info;
        info.target = unit->object;
        const float startTime = Time::Now();
        slowEffect->Start(slowEffect->Activate(info));
        while (std::ranges::count(unit->life.buffs, BuffType::MovementSpeedPercent, &StatInfo::affectedStat) > 0)
            world->Frame();
        EXPECT_NEAR(Time::Now() - startTime, slowSeconds, 0.1f) << unit->ClassName();
    }
}
