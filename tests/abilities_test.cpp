/*
 * Lets two teams of units fight bandits and checks that they cast, face their targets, recover
 * from interruptions and profit from bought upgrades. SetUp loads the characters once for each
 * test, and StartFight clears the field and summons from the same characters again. Some tests
 * look at the units after each frame. Others put names into a set, subscribe to events that erase
 * them, and let WaitUntilEmpty run the world until the set is empty or the time is up.
 */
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

// The abilities of the player's units, in real fights. The units decide themselves when they cast.

namespace {
using Team = std::vector<PlayerClassType>;
// The first place in a team matters: that unit starts with less health in the test of all levels,
// and a Knight there brings a second Knight into the test of hurt clips.
const Team TEAMS[] = {{PlayerClassType::Knight, PlayerClassType::Archer, PlayerClassType::Magician,
                       PlayerClassType::Berserker, PlayerClassType::Cleric, PlayerClassType::Dancer},
                      {PlayerClassType::Paladin, PlayerClassType::Rogue, PlayerClassType::Hunter,
                       PlayerClassType::Assassin, PlayerClassType::Wizard, PlayerClassType::Sentinel}};
constexpr int HUGE_HEALTH = 100000;  // high enough that no character dies unless the test kills it
constexpr int HIGHEST_LEVEL = 5;
constexpr int BANDIT_COUNT = 8;
constexpr int FRAMES_PER_FIGHT = 30 * 60;  // 30 seconds

class AbilitiesTest : public testing::Test {
protected:
    std::optional<World> world;

    void SetUp() override {
        Log::Quiet(true);
        world.emplace(HostEnvironment{.contentFolder = CONTENT});
        // With a fixed seed, the random moments and choices in the interruption test repeat from
        // run to run.
        Chance::Seed(1);
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        Templates::Load("Skills/SpellBooksLibrary")->Copy();
        Object::Create("Root")->Add<MainController>();
        // Comes after MainController, whose UnitData an override changes, and before the battle
        // loads its characters.
        BuyUpgrades();
        MainController::NextStageName("Level 5");
        Object::Create("Battle")->Add<GameController>()->Init();
        // One copy of each class is enough, because StartFight disables all units before it
        // summons a team.
        for (const Team& team : TEAMS)
            for (const PlayerClassType type : team) GameController::AddAsset("Player/", ToText(type));
        GameController::AddAsset("Player/", "Knight");  // a second one, for the test in which two fight together
        GameController::AddAsset("Enemy/", "Bandit", BANDIT_COUNT);
        constexpr int MAX_LOADING_FRAMES = 600;
        // Loading takes several frames. The limit makes the assertion below fail where the loop
        // would otherwise run forever.
        for (int i = 0; i < MAX_LOADING_FRAMES && !GameController::GameLoaded(); ++i) world->Frame();
        ASSERT_TRUE(GameController::GameLoaded());
        GameController::Setup();
        world->Run(5);
        GameController::GameState(GameController::State::Ready);
        GameController::GameState(GameController::State::Start);
        // The summoner never walks on.
        SummonerController::StayInBattle({.mode = PathPoint::StayInBattleCondition::Mode::ByTime, .stayTime = 1e6f});
    }

    // A hook for subclasses. Here it is empty, so the tests of this class add no upgrades.
    virtual void BuyUpgrades() {}

    // Finds disabled units as well, which the interruption test needs for units that were killed
    // or dismissed. Of two Knights it returns the one that comes first in the list. Callers use
    // the result without a check, so the class must be one that SetUp has loaded.
    static PlayerController* FindUnit(PlayerClassType type) {
        for (PlayerController* unit : PlayerController::followers.All())
            if (unit->classType == type) return unit;
        return nullptr;
    }
    static void Summon(PlayerClassType type) {
        const auto isFree = [](const auto& slot) { return !slot->isTaken; };
        // The slot found below is dereferenced unchecked, so a new one is added first if all are
        // taken.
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
        // Measured from where she stands now, so the bandits appear at the same distance in every
        // fight of a test.
        const vec3 ahead = SummonerController::summoner->object->Position() + vec3(50, 0, 0);
        for (EnemyController* enemy : PathPointController::SpawnEnemy(bandits, ahead, /*arrangeInCircle=*/true))
            enemy->enemyDetail.baseHealth = enemy->enemyDetail.health = HUGE_HEALTH;
        // Must follow the summoning, because it changes only units that are enabled.
        GiveUnitsHugeHealth();
    }
    // Disables the characters but does not destroy them, so FindUnit still finds them and they can
    // be summoned again.
    static void ClearField() {
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) enemy->Enabled(false);
        for (PlayerController* unit : PlayerController::followers.All()) unit->Enabled(false);
    }
    static void GiveUnitsHugeHealth() {
        for (PlayerController* unit : PlayerController::EnabledPlayers())
            unit->characterDetail.baseHealth = unit->characterDetail.health = HUGE_HEALTH;
    }
    /// Runs until the test's listeners have removed all names from the set, but at most 120 seconds. Returns the names
    /// that remain.
    std::string WaitUntilEmpty(const std::set<std::string>& pendingNames) {
        // The set is constant only for this function. The listeners erase names from the caller's
        // set while the world runs, and it is checked again after each second.
        for (int seconds = 0; seconds < 120 && !pendingNames.empty(); ++seconds) world->Run(1);
        std::string remainingNames;
        // The names are joined so that a comparison with an empty string shows in its failure
        // message what is missing.
        for (const std::string& name : pendingNames) remainingNames += name + " ";
        return remainingNames;
    }
    /// Returns the paths of all components that should be gone.
    template <class T>
    static std::string FindLeftovers(bool (*isLeftover)(const T&)) {
        // Callers name T themselves, as it cannot be deduced from a lambda. The plain function
        // pointer accepts only lambdas that capture nothing.
        std::string paths;
        for (const T* component : Scene::All<T>())
            if (isLeftover(*component)) paths += component->object->Path() + " ";
        return paths;
    }
};
}  // namespace

// The fight goes on while the levels rise, and each level starts with a new set of all books of
// the team. A book leaves the set when it reports a cast, so a failure names the books that stayed
// unused for 120 seconds.
TEST_F(AbilitiesTest, EveryClassCastsAtEveryLevel) {
    for (const Team& team : TEAMS) {
        StartFight(team);
        for (int level = 1; level <= HIGHEST_LEVEL; ++level) {
            // Both variables last for one level. The subscriptions are declared second and
            // therefore destroyed first, before the set that their listeners refer to.
            std::set<std::string> booksWithoutCast;
            std::vector<Subscription> subscriptions;
            for (const PlayerClassType type : team) {
                FindUnit(type)->LevelUpStatic(level);
                // Read after the level is set, so that the books are those of this level.
                for (const Ref<BaseSpellBook>& book : FindUnit(type)->PlayerStaff()->SpellBooks()) {
                    // The set holds names, so two books with the same name count as one, and a
                    // cast of either removes it.
                    booksWithoutCast.insert(book->object->name);
                    subscriptions.push_back(book->OnCastingSpell.Listen(
                        [&](BaseSpellBook* castBook) { booksWithoutCast.erase(castBook->object->name); }));
                }
            }
            // Repeated at each level, because an upgrade can replace a unit's health.
            GiveUnitsHugeHealth();
            // Must come after GiveUnitsHugeHealth, which would overwrite it. The unit keeps 25000
            // health.
            FindUnit(team.front())->characterDetail.health = HUGE_HEALTH / 4;  // gives the healer a reason to cast
            EXPECT_EQ(WaitUntilEmpty(booksWithoutCast), "") << "at level " << level;
        }
    }
}

TEST_F(AbilitiesTest, ADamagedUnitContinuesItsCastWithoutAHurtClip) {
    // Each team is copied, because the constant list must not get the additional Knight.
    for (Team team : TEAMS) {
        // A second Knight waits a moment before each of his casts. He must not stand frozen meanwhile.
        if (team.front() == PlayerClassType::Knight) team.push_back(PlayerClassType::Knight);
        StartFight(team);
        EnemyController* bandit = EnemyController::enabledEnemies.First();
        std::map<const PlayerController*, int> frozenFrameCounts;  // for how long the clip has stood still
        int castFrameCount = 0;
        for (int frame = 0; frame < FRAMES_PER_FIGHT; ++frame) {
            world->Frame();
            for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
                if (!unit->IsCastingSpell()) {
                    // Only frames within one cast are added up, so the count starts again when the
                    // cast ends.
                    frozenFrameCounts[unit] = 0;
                    continue;
                }
                ++castFrameCount;
                // Hits the unit in every frame of its cast. That is at most 1800 damage in a
                // fight, far below HUGE_HEALTH.
                unit->DecrementHealth(1, bandit, /*isRangeAttack=*/false, "Hit", /*isEffectOnGround=*/false);
                for (const std::string& clip : unit->hurtAnims)
                    ASSERT_FALSE(unit->Sprite()->IsPlaying(clip)) << unit->ClassName();
                // Counts frames in a row without a playing clip. Nine such frames are accepted,
                // and the tenth fails.
                frozenFrameCounts[unit] = unit->Sprite()->IsPlaying() ? 0 : frozenFrameCounts[unit] + 1;
                ASSERT_LT(frozenFrameCounts[unit], 10) << unit->ClassName() << " stands frozen";
            }
        }
        // Without any cast the checks above would never run, and the test would pass without
        // having tested anything.
        EXPECT_GT(castFrameCount, 0);
    }
}

TEST_F(AbilitiesTest, CastersFaceThePositionWhereTheirTargetIsDrawn) {
    int castCount = 0;
    for (const Team& team : TEAMS) {
        StartFight(team);
        std::set<const PlayerController*> checkedUnits;  // units whose present cast has been checked
        for (int frame = 0; frame < FRAMES_PER_FIGHT; ++frame) {
            world->Frame();
            FigureSpacing::SpreadFigures();  // updates where the characters are drawn
            for (const PlayerController* unit : PlayerController::enabledFollowers.All()) {
                // A unit is forgotten when it stops casting, so its next cast is checked again.
                // The insertion below fails for a unit that is already in the set, which skips the
                // later frames of a cast. It happens before the enemy is looked up, so a cast that
                // begins without an enemy is not checked later either.
                if (!unit->IsCastingSpell()) checkedUnits.erase(unit);
                // Only the first frame of a cast is checked.
                if (!unit->IsCastingSpell() || !checkedUnits.insert(unit).second || !unit->CurEnemy()) continue;

                // Uses the position where the target is drawn, which can differ from its position
                // in the world. An offset of 6 requires the direction 1, and an offset of -6
                // requires -1.
                const float offsetToTarget =
                    FigureSpacing::PointToFace(unit->object, unit->CurEnemy()->object).x - unit->object->Position().x;
                if (std::abs(offsetToTarget) < 1) continue;  // the target is straight above or below
                const int directionToTarget = offsetToTarget > 0 ? 1 : -1;
                EXPECT_EQ(unit->CurrentDirection(), directionToTarget) << unit->ClassName();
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
            // The upper limit is excluded, so a team of six gives the indexes 0 to 5.
            PlayerController* unit = FindUnit(team[Chance::IntBelow(0, static_cast<int>(team.size()))]);
            // An earlier step has killed or dismissed this unit. This step only brings it back, at
            // a random level from 1 to 5.
            if (!unit->Enabled()) {
                Summon(unit->classType);
                unit->LevelUpStatic(Chance::IntBelow(1, HIGHEST_LEVEL + 1));
                continue;
            }
            const int interruption = Chance::IntBelow(0, 3);
            const bool isStunned = interruption == 0, isDismissed = interruption == 1, isKilled = interruption == 2;
            if (isStunned) {
                unit->AddStat(stun);
                // The lambda copies `unit` and `stun`, because it runs a second later, when this
                // step of the loop is over.
                unit->CallLater([unit, stun] { unit->RemoveStat(stun); }, 1);
            } else if (isDismissed) {
                unit->DisableFollower();
            } else {
                // 200000 damage is twice the highest health that the test hands out, so that the
                // hit is deadly.
                unit->DecrementHealth(2 * HUGE_HEALTH);
            }
            // Each kill also costs one of the eight bandits, so none may be left. The pointer is
            // checked below for that reason.
            EnemyController* bandit = EnemyController::enabledEnemies.First();
            if (isKilled && bandit)  // a bandit dies, too
                bandit->DecrementHealth(2 * HUGE_HEALTH, /*attacker=*/nullptr, /*isRangeAttack=*/false,
                                        /*effectName=*/"");
        }

        // Everyone is disabled before the wait, so that no new cast begins during it.
        ClearField();
        world->Run(35);  // some spell books are copied for a cast, and removed 30 seconds after it
        // The condition is true for every effect, so not a single one may remain. The same holds
        // for the spells below.
        EXPECT_EQ(FindLeftovers<BaseSpellEffect>([](const BaseSpellEffect&) { return true; }), "");
        EXPECT_EQ(FindLeftovers<BaseSpell>([](const BaseSpell&) { return true; }), "");
        // A book that is still cooling down counts as left over even if it belongs to an enemy.
        EXPECT_EQ(FindLeftovers<BaseSpellBook>([](const BaseSpellBook& book) {  // only enemies keep their spell books
                      return book.isCoolDowning || !book.object->GetAbove<EnemyController>();
                  }),
                  "");

        // The same units fight once more, and each must attack at least once. This would reveal a
        // unit that an interruption has left unable to act.
        StartFight(team);
        std::set<std::string> unitsWithoutAttack;
        std::vector<Subscription> subscriptions;
        for (const PlayerClassType type : team) {
            PlayerController* unit = FindUnit(type);
            // The default color and the empty list of buffs show that no tint and no stun has
            // outlasted the interruptions.
            EXPECT_EQ(unit->Sprite()->Color(), Color()) << unit->ClassName();
            EXPECT_TRUE(unit->life.buffs.empty()) << unit->ClassName();
            unitsWithoutAttack.insert(unit->ClassName());
            // The name is copied into the listener because it must outlast this pass of the loop,
            // while the set is shared by all listeners.
            subscriptions.push_back(unit->AttackOpponentEventHandler.Listen(
                [&unitsWithoutAttack, name = unit->ClassName()](Object*, Object*) { unitsWithoutAttack.erase(name); }));
        }
        EXPECT_EQ(WaitUntilEmpty(unitsWithoutAttack), "");
    }
}

namespace {
/// Only two upgrades are bought: one shortens debuffs on Warriors, the other the cooldown of all skills.
class BoughtUpgradesTest : public AbilitiesTest {
protected:
    void BuyUpgrades() override {
        auto& unitUpgrades = MainController::UnitData()->upgradeDatas;
        // The value of the enum is the index in the list. Only the type is set, and the other
        // fields keep their defaults.
        unitUpgrades[static_cast<int>(UpgradeItem::WARRIOR_3)].upgrades = {{.type = UpgradeType::DebuffDuration}};
        unitUpgrades[static_cast<int>(UpgradeItem::MAGIC_3)].upgrades = {{.type = UpgradeType::SkillCoolDown}};
        // Answers for the two upgrades above and no others, whatever the player's saved progress
        // may contain.
        BoughtUpgrades::isActivated = [](UpgradeItem item) {
            return item == UpgradeItem::WARRIOR_3 || item == UpgradeItem::MAGIC_3;
        };
    }
    // The function is shared by the whole process. If it stayed set, later tests would run with
    // these upgrades too.
    ~BoughtUpgradesTest() override { BoughtUpgrades::isActivated = nullptr; }
};
}  // namespace

TEST_F(BoughtUpgradesTest, ChangeTheDurationOfDebuffsAndTheCooldownOfSkills) {
    StartFight({PlayerClassType::Knight, PlayerClassType::Archer});
    // The debuff slow_effect lasts 4 seconds. The upgrade of the Warriors halves this time for the Knight.
    for (const auto& [type, slowSeconds] : {std::pair(PlayerClassType::Knight, 2), {PlayerClassType::Archer, 4}}) {
        PlayerController* unit = FindUnit(type);
        const Ref<BaseSpellBook> book = unit->PlayerStaff()->SpellBooks().front();
        world->Run(15);  // the unit casts the spell, which sets the cooldown
        // The upgrade takes away a fifth: a book with a `coolDown` of 10 would report 8. It
        // applies to both units, unlike the one for Warriors.
        EXPECT_FLOAT_EQ(book->CoolDown(), 0.8f * book->coolDown) << unit->ClassName();

        const auto* slowTemplate = Templates::Load("Skills/Effects/NPC/slow_effect")->Get<BaseSpellEffect>();
        BaseSpellEffect* slowEffect = BaseSpellEffect::InstantiateAndInit(slowTemplate, unit->object);
        // The effect is started directly on the unit, with only a target set, so that no cast adds
        // to the measured time.
        CastSpellInfo info;
        info.target = unit->object;
        const float startTime = Time::Now();
        slowEffect->Start(slowEffect->Activate(info));
        // The slow counts as over when no buff on the movement speed is left. If the effect had
        // added none, the loop would end at once, and a time of 0 would fail the check below.
        while (std::ranges::count(unit->life.buffs, BuffType::MovementSpeedPercent, &StatInfo::affectedStat) > 0)
            world->Frame();
        // Time advances in whole frames, so the end is seen a little late, and the check allows
        // 0.1 seconds.
        EXPECT_NEAR(Time::Now() - startTime, slowSeconds, 0.1f) << unit->ClassName();
    }
}
