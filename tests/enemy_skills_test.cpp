#include "SmallBattle.h"

#include <map>

#include "core/Helper.h"
#include "enemies/BaseActiveSkill.h"

// The game's own enemies. Each special skill must be seen in a battle, and the battle must end.

namespace {
struct Special {
    const char* name;
    std::vector<MultipleSpawn> group;
    const char* sign;  // what the Witness must have seen
};

/// Watches a battle and notes what only a special skill can cause.
class Witness {
public:
    std::string signs;

    void Look() {
        int hurt = 0, fallen = 0;
        for (PlayerController* unit : PlayerController::EnabledPlayers()) {
            hurt += Change(unit, unit->characterDetail.health) < 0;
            if (unit->CurrentAilment() == StatusAilment::Stun) Saw("stuns");
        }
        for (EnemyController* enemy : EnemyController::enabledEnemies.All()) {
            const int change = Change(enemy, enemy->enemyDetail.health);
            fallen += change < 0 && enemy->enemyDetail.health <= 0;
            if (change > 0 && enemy->IsBattling()) Saw("heals");
            if (enemy->CurrentState() == EnemyState::Retreat) Saw("retreats");
            if (enemy->IsInvisible()) Saw("vanishes");
        }
        if (hurt > std::ssize(EnemyController::enabledEnemies.List())) Saw("hurts several");
        if (fallen > 0 && hurt > 0) Saw("hurts when it falls");
    }
    void Saw(const char* sign) {
        if (signs.find(sign) == std::string::npos) signs += std::string(sign) + ", ";
    }

private:
    std::map<const void*, int> known;

    int Change(const void* who, int health) {
        const auto [it, isNew] = known.try_emplace(who, health);
        return health - std::exchange(it->second, health);
    }
};
}  // namespace

using Class = EnemyClassType;
const Special SPECIALS[] = {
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

class EnemySkills : public SmallBattle, public testing::WithParamInterface<Special> {
protected:
    void SetUp() override {
        content.Borrow(CONTENT, {"Collections", "Prefabs", "Skills", "UI"});
        EnemySpawn& group = stage.sceneInfo.enemySpawns.front();
        group.multipleSpawns = GetParam().group;
        group.assignedSpawnPos = {80, 0, 0};
        for (const char* name : {"Dire Wolf", "Moltee", "Small Goo"}) Load("Enemy/", name, 2);
        for (const MultipleSpawn& member : group.multipleSpawns)
            Load("Enemy/", Helper::SplitAndStitchString(ToText(member.classType), true).c_str(), member.amount);
        Load("Player/", "Knight");
        SmallBattle::SetUp();
        for (int slot = 0; slot < 3; ++slot) Summon(slot);
        world->Run(3);
        for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->characterDetail.health = 9999;
    }
};

TEST_P(EnemySkills, AreUsedInABattleAndTheBattleEnds) {
    const auto& enemies = EnemyController::enabledEnemies;
    const std::size_t planned = enemies.Count();
    Witness witness;
    for (const float last = Time::Now() + 200; !enemies.Empty() && Time::Now() < last;) {
        world->Frame();
        witness.Look();
        if (enemies.Count() > planned) witness.Saw("others come");
    }
    for (const EnemyController* enemy : enemies.All())
        ADD_FAILURE() << enemy->object->name << " " << ToText(enemy->CurrentState()) << " "
                      << enemy->enemyDetail.health;
    EXPECT_NE(witness.signs.find(GetParam().sign), std::string::npos) << witness.signs;
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, EnemySkills, testing::ValuesIn(SPECIALS),
                         [](const auto& skill) { return skill.param.name; });

class EnemySkillsOutOfTurn : public EnemySkills {};

TEST_P(EnemySkillsOutOfTurn, StillHurtUnits) {
    EnemyController* enemy = EnemyController::enabledEnemies.First();
    ASSERT_TRUE(enemy);
    auto* skill = enemy->object->GetBelow<TimedActiveSkill>(Inactive::Include);
    ASSERT_TRUE(skill);
    skill->initialCoolDownTime = 0;
    skill->OnDisabled();
    enemy->object->Position(PlayerController::enabledFollowers.First()->object->Position() + vec3(3, 0, 0));
    enemy->Start(enemy->UseActiveSkill(EnemyActiveSkill::AoE, 1000, "Idle"));
    world->Run(3);
    const PlayerController* worstHit = PlayerController::LowestHpEnabledPlayer();
    EXPECT_LT(worstHit->characterDetail.health, 9500) << "a normal attack does not take that much";
}
INSTANTIATE_TEST_SUITE_P(EnemiesTest, EnemySkillsOutOfTurn, testing::Values(SPECIALS[0]));
