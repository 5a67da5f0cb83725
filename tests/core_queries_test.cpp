#include <gtest/gtest.h>

#include "battlefield/BattleQueries.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/draw/Screen.h"
#include "persistence/UnlockQueries.h"
#include "records/GameData.h"
#include "records/UnitSkill.h"
#include "records/UpgradeItem.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellsIdManager.h"
#include "units/PlayerController.h"

namespace {
template <class T>
T* Stand(const char* name, vec3 position) {
    T* it = Object::Create(name)->Add<T>();
    it->object->Position(position);
    return it;
}

BaseSpellEffect* Put(UnitSkill skill, Object* on) {
    auto* effect = Object::Create("Effect", on)->Add<BaseSpellEffect>();
    effect->unitSkill = skill;
    return effect;
}
}  // namespace

TEST(Queries, FindCharactersInRangeOnTheGround) {
    World world;
    const vec3 middle{50, 0, 20};
    std::vector<EnemyController*> near;
    for (vec3 away : {vec3(10, 0, 0), vec3(8, 0, 5), vec3(0, 100, 7)}) {
        auto* enemy = Stand<EnemyController>("Wolf", middle + away);
        EnemyController::activeEnemies.Add(enemy);
        if (away != vec3(8, 0, 5)) near.push_back(enemy);
    }
    EXPECT_EQ(ZemHelper::GetNearbyEnemies(10, middle), near);

    EXPECT_FALSE(ZemHelper::GetFurthestPlayerController(middle));
    PlayerController* followers[] = {Stand<PlayerController>("A", middle),
                                     Stand<PlayerController>("B", middle + vec3(5, 0, 0)),
                                     Stand<PlayerController>("C", middle - vec3(5, 0, 0))};
    for (PlayerController* follower : followers) PlayerController::enabledFollowers.Add(follower);
    EXPECT_EQ(ZemHelper::GetFurthestPlayerController(middle), followers[1])
        << "the first of two units at the same distance";
}

TEST(Queries, AnEffectReplacesThoseOfItsKind) {
    World world;
    Object::Create("Skills")->Add<SpellsIdManager>();
    Object* unit = Object::Create("Unit");
    const Ref<BaseSpellEffect> bless = Put(UnitSkill::Bless, unit), slow = Put(UnitSkill::SlowEffect, unit),
                               stacked = Put(UnitSkill::Stackable, unit), other = Put(UnitSkill::Might, unit);

    for (UnitSkill skill : {UnitSkill::ChainHealing, UnitSkill::SlowEffect, UnitSkill::Stackable})
        ZemHelper::RemoveDuplicateSkill(Put(skill, nullptr), unit);
    world.Frame();
    EXPECT_FALSE(bless || slow);
    EXPECT_TRUE(stacked && other);

    auto* player = unit->Add<PlayerController>();
    EXPECT_FALSE(ZemHelper::IsPlayerDebuffed(player));
    Object::Create("bandit_bomb_smoke", unit);
    EXPECT_TRUE(ZemHelper::IsPlayerDebuffed(player));
    EXPECT_FALSE(ZemHelper::IsDebuffSpellEffect("Frost Bolt"));
}

TEST(Queries, ReturnTrueWithTheGivenProbabilityAndShuffle) {
    World world;
    int hits = 0;
    for (int i = 0; i < 10000; ++i) {
        EXPECT_TRUE(ZemHelper::TrueOrFalse(100));
        EXPECT_FALSE(ZemHelper::TrueOrFalse(0));
        hits += ZemHelper::TrueOrFalse(50);
    }
    EXPECT_NEAR(hits, 5100, 200);

    std::vector<int> list{1, 2, 3, 4, 5, 6, 7, 8};
    const std::vector<int> before = list;
    ZemHelper::Shuffle(list);
    EXPECT_NE(list, before);
    EXPECT_TRUE(std::is_permutation(list.begin(), list.end(), before.begin()));
}

TEST(Queries, KnowTheKindOfScreen) {
    using enum ZemHelper::PhoneType;
    struct Case {
        int width, height;
        ZemHelper::PhoneType phone, atlas;
        bool fine;
    };
    const Case cases[] = {{1024, 768, Tablet768, Tablet768, false},
                          {2048, 1536, Tablet768, Tablet768, true},
                          {1366, 768, Phone640, Tablet768, false},
                          {1280, 800, Phone1080, Tablet768, true},
                          {1920, 1080, Phone1080, Tablet768, true}};
    World world;
    for (const Case& each : cases) {
        Screen::Resize(each.width, each.height);
        EXPECT_EQ(ZemHelper::GetPhoneType(), each.phone) << each.width;
        EXPECT_EQ(ZemHelper::GetAtlasPhoneType(), each.atlas) << each.width;
        EXPECT_EQ(ZemHelper::IsHD(), each.fine) << each.width;
    }
}

TEST(Queries, AUnitIsUnlockedWithItsFirstLevel) {
    World world;
    GameData::UnitCollection knight;
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, true));
    knight.upgradeStats.resize(6);
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, true));
    knight.upgradeStats[0].unlocked = true;
    EXPECT_TRUE(ZemHelper::IsUnitUnlocked(knight, true));
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, false));
    EXPECT_EQ(ZemHelper::ParseUpgradeItem(UpgradeItem::SKILLC_5), "SKILLC_5");
}
