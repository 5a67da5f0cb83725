#include "SmallBattle.h"

#include <map>

#include "core/Helper.h"
#include "enemies/BaseActiveSkill.h"

// The game's own enemies. Each special skill must be seen in a battle, and the battle must end.

namespace {
/// A skill, a group of enemies that have the skill, and the sign by which `BattleObserver` recognizes the skill.
struct SkillCase {
    const char* name;
    std::vector<MultipleSpawn> enemies;
    const char* expectedSign;
};

/// Watches a battle and records signs of special skills: what plain attacks do not cause.
class BattleObserver {
public:
    std::string seenSigns;

    /// Called after every frame.
    void Observe() {
        int hurtUnitCount = 0, fallenEnemyCount = 0;
        for (PlayerController* unit : PlayerController::EnabledPlayers()) {
            hurtUnitCount += HealthChange(unit, unit->characterDetail.health) < 0;
            if (unit->CurrentAilment() == StatusAilment::Stun) AddSign("stuns");
        }
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) {
            const int change = HealthChange(enemy, enemy->enemyDetail.health);
            fallenEnemyCount += change < 0 && enemy->enemyDetail.health <= 0;
            if (change > 0 && enemy->IsBattling()) AddSign("heals");
            if (enemy->CurrentState() == EnemyState::Retreat) AddSign("retreats");
            if (enemy->IsInvisible()) AddSign("vanishes");
        }
        // A plain attack hurts only one unit.
        if (hurtUnitCount > std::ssize(EnemyController::enabledEnemies.List())) AddSign("hurts several");
        if (fallenEnemyCount > 0 && hurtUnitCount > 0) AddSign("hurts when it falls");
    }
    void AddSign(const char* sign) {
        if (seenSigns.find(sign) == std::string::npos) seenSigns += std::string(sign) + ", ";
    }

private:
    std::map<const void*, int> lastHealth;

    /// Returns how much health the character has gained (or lost, if negative) since the last call.
    int HealthChange(const void* character, int health) {
        const auto [entry, isNew] = lastHealth.try_emplace(character, health);
        return health - std::exchange(entry->second, health);
    }
};
}  // namespace

using Class = EnemyClassType;
const SkillCase SKILL_CASES[] = {
    {"AoE", {{Class::Maglem, 1}}, "hurts several"},
    {"Reinforcement", {{Class::Alpha_Dire_Wolf, 1}}, "others come"},
    {"SpecialAttack", {{Class::Helix_Boar, 1}}, "stuns"},
    {"Heal", {{Class::Worzul_Minion, 2}}, "heals"},
    {"Kamikaze", {{Class::Dynabike, 1}}, "hurts when it falls"},
    {"Lifesteal", {{Class::Cursed_Bat, 1}}, "heals"},
    {"Multiply", {{Class::Goo, 1}}, "others come"},
    {"Retreat", {{Class::Darkwalker, 1}}, "retreats"},
    {"Invisibility", {{Class::Phantom_Niar, 1}}, "vanishes"},
};

class EnemySkills : public SmallBattle, public testing::WithParamInterface<SkillCase> {
protected:
    void SetUp() override {
        content.LinkGameFolders(CONTENT, {"Collections", "Prefabs", "Skills", "UI"});
        EnemySpawn& group = stage.sceneInfo.enemySpawns.front();
        group.multipleSpawns = GetParam().enemies;
        group.assignedSpawnPos = {80, 0, 0};
        for (const char* reinforcement : {"Dire Wolf", "Moltee", "Small Goo"}) AddGameAsset("Enemy/", reinforcement, 2);
        for (const MultipleSpawn& member : group.multipleSpawns) {
            const std::string templateName =
                Helper::SplitAndStitchString(ToText(member.classType), /*withSpaces=*/true);  // "Alpha Dire Wolf"
            AddGameAsset("Enemy/", templateName.c_str(), member.amount);
        }
        AddGameAsset("Player/", "Knight");  // the third one: SmallBattle has two
        SmallBattle::SetUp();
        for (int slot = 0; slot < 3; ++slot) SummonKnight(slot);
        world->Run(3);
        // Enough health to survive until every skill has been used.
        for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->characterDetail.health = 9999;
    }
};

TEST_P(EnemySkills, AreUsedInABattleAndTheBattleEnds) {
    const auto& enemies = EnemyController::enabledEnemies;
    const std::size_t initialCount = enemies.Count();
    BattleObserver observer;
    constexpr float MAX_SECONDS = 200;
    for (const float endTime = Time::Now() + MAX_SECONDS; !enemies.Empty() && Time::Now() < endTime;) {
        world->Frame();
        observer.Observe();
        if (enemies.Count() > initialCount) observer.AddSign("others come");
    }
    for (const EnemyController* enemy : enemies.All())
        ADD_FAILURE() << enemy->object->name << " is still in the battle after " << MAX_SECONDS << " seconds, in state "
                      << ToText(enemy->CurrentState()) << " with " << enemy->enemyDetail.health << " health";
    EXPECT_NE(observer.seenSigns.find(GetParam().expectedSign), std::string::npos)
        << "\"" << GetParam().expectedSign << "\" is missing. Seen signs: " << observer.seenSigns;
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, EnemySkills, testing::ValuesIn(SKILL_CASES),
                         [](const auto& skillCase) { return skillCase.param.name; });

/// Tests `EnemyController::UseActiveSkill`, which lets an enemy use a skill at once. The game does not use this
/// function yet.
class EnemySkillsOnCommand : public EnemySkills {};

TEST_P(EnemySkillsOnCommand, HurtUnits) {
    EnemyController* enemy = EnemyController::enabledEnemies.First();
    ASSERT_TRUE(enemy);
    auto* skill = enemy->object->GetBelow<TimedActiveSkill>(Inactive::Include);
    ASSERT_TRUE(skill);
    skill->initialCoolDownTime = 0;
    skill->OnDisabled();  // starts the cooldown again, with the new time: the skill is ready at once
    enemy->object->Position(PlayerController::enabledFollowers.First()->object->Position() + vec3(3, 0, 0));
    enemy->Start(enemy->UseActiveSkill(EnemyActiveSkill::AoE, /*damage=*/1000, "Idle"));
    world->Run(3);
    const PlayerController* weakestUnit = PlayerController::LowestHpEnabledPlayer();
    EXPECT_LT(weakestUnit->characterDetail.health, 9500)
        << "the skill must take more health than the enemy's usual attacks";
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, EnemySkillsOnCommand, testing::Values(SKILL_CASES[0]));  // AoE
