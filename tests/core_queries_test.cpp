/*
 * Checks the search and yes-or-no functions of `ZemHelper` against small worlds assembled by hand.
 * Each test opens a `World` first and then creates the objects, list entries or records that the
 * function under test looks at. Some functions search static lists of characters, others depend on
 * the screen size, the children of a unit or a record that is passed in. Many expected values lie
 * on a limit, such as the edge of a range, an empty list or a tie, so that a changed comparison is
 * noticed.
 */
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
T* CreateAt(const char* name, vec3 position) {
    T* component = Object::Create(name)->Add<T>();
    component->object->Position(position);
    return component;
}

// A null `target` creates the effect outside of any unit. The replacement test needs this for its
// new effects, which are compared with those that `unit` already carries.
BaseSpellEffect* AddEffect(UnitSkill skill, Object* target) {
    auto* effect = Object::Create("Effect", target)->Add<BaseSpellEffect>();
    effect->unitSkill = skill;
    return effect;
}
}  // namespace

TEST(Queries, FindCharactersInRangeOnTheGround) {
    World world;
    const vec3 middle{50, 0, 20};
    // A range is an ellipse: with a radius of 10 to the sides, it reaches only 7 units up and down the screen.
    const vec3 offsetOutsideRange(8, 0, 5);
    std::vector<EnemyController*> nearEnemies;
    // With half axes of 10 and 7, the offset (8, 0, 5) gives 0.64 + 0.51 = 1.15 and lies outside,
    // although its plain distance is only 9.4. The other two offsets give exactly 1, so the edge
    // belongs to the range. The height of 100 in the last one must have no influence.
    for (vec3 offset : {vec3(10, 0, 0), offsetOutsideRange, vec3(0, 100, 7)}) {
        auto* enemy = CreateAt<EnemyController>("Wolf", middle + offset);
        // The test fills this list itself, in the same order as `nearEnemies`, because the two
        // vectors are compared element by element.
        EnemyController::activeEnemies.Add(enemy);
        if (offset != offsetOutsideRange) nearEnemies.push_back(enemy);
    }
    EXPECT_EQ(ZemHelper::GetNearbyEnemies(10, middle), nearEnemies);

    EXPECT_FALSE(ZemHelper::GetFurthestPlayerController(middle));
    // A stands at distance 0, B and C both at 5. A search that replaced its best candidate on an
    // equal distance would return C instead of B.
    PlayerController* followers[] = {CreateAt<PlayerController>("A", middle),
                                     CreateAt<PlayerController>("B", middle + vec3(5, 0, 0)),
                                     CreateAt<PlayerController>("C", middle - vec3(5, 0, 0))};
    for (PlayerController* follower : followers) PlayerController::enabledFollowers.Add(follower);
    EXPECT_EQ(ZemHelper::GetFurthestPlayerController(middle), followers[1])
        << "of two units at the same distance, the first one counts";
}

TEST(Queries, AnEffectReplacesThoseOfItsKindAndItsNameTellsWhetherItDoesHarm) {
    World world;
    Object::Create("Skills")->Add<SpellsIdManager>();
    Object* unit = Object::Create("Unit");
    // The effects are held as `Ref`, because the test asks later whether they still exist. A raw
    // pointer could not tell this after their destruction.
    const Ref<BaseSpellEffect> bless = AddEffect(UnitSkill::Bless, unit), slow = AddEffect(UnitSkill::SlowEffect, unit),
                               stacked = AddEffect(UnitSkill::Stackable, unit),
                               might = AddEffect(UnitSkill::Might, unit);

    // ChainHealing replaces Bless, because both belong to the same class of units. Effects of the skill Stackable never
    // replace each other.
    for (UnitSkill skill : {UnitSkill::ChainHealing, UnitSkill::SlowEffect, UnitSkill::Stackable})
        ZemHelper::RemoveDuplicateSkill(AddEffect(skill, nullptr), unit);
    world.Frame();
    EXPECT_FALSE(bless || slow);
    EXPECT_TRUE(stacked && might);

    auto* player = unit->Add<PlayerController>();
    EXPECT_FALSE(ZemHelper::IsPlayerDebuffed(player));
    // The object has no component at all, so its name alone must make the player count as
    // debuffed.
    Object::Create("bandit_bomb_smoke", unit);
    EXPECT_TRUE(ZemHelper::IsPlayerDebuffed(player));
    EXPECT_FALSE(ZemHelper::IsDebuffSpellEffect("Frost Bolt")) << "only \"frost\" in lower case counts";
}

TEST(Queries, ReturnTrueWithTheGivenProbabilityAndShuffle) {
    World world;
    int trueCount = 0;
    for (int i = 0; i < 10000; ++i) {
        EXPECT_TRUE(ZemHelper::TrueOrFalse(100));
        EXPECT_FALSE(ZemHelper::TrueOrFalse(0));
        trueCount += ZemHelper::TrueOrFalse(50);
    }
    // 51 % of 10000 draws are 5100, with a standard deviation of about 50. The tolerance of 200
    // therefore leaves room for four of them.
    EXPECT_NEAR(trueCount, 5100, 200);  // between 0 and 100, the real probability is one percentage point higher

    std::vector<int> list{1, 2, 3, 4, 5, 6, 7, 8};
    const std::vector<int> original = list;
    ZemHelper::Shuffle(list);
    // A fair shuffle of eight numbers returns the old order in one of 40320 cases.
    EXPECT_NE(list, original);
    EXPECT_TRUE(std::is_permutation(list.begin(), list.end(), original.begin()));
}

TEST(Queries, KnowTheKindOfScreen) {
    using enum ZemHelper::PhoneType;
    struct Case {
        int width, height;
        ZemHelper::PhoneType phoneType, atlasPhoneType;
        bool isHighResolution;
    };
    // The width alone does not decide about the high resolution: 1366 x 768 does not have it, but
    // 1280 x 800 does. Both 4:3 screens count as tablets, whatever their size.
    const Case cases[] = {{1024, 768, Tablet768, Tablet768, false},
                          {2048, 1536, Tablet768, Tablet768, true},
                          {1366, 768, Phone640, Tablet768, false},
                          {1280, 800, Phone1080, Tablet768, true},
                          {1920, 1080, Phone1080, Tablet768, true}};
    World world;
    for (const Case& testCase : cases) {
        // The size changes within the same world, so the queries must not keep an answer from an
        // earlier size.
        Screen::Resize(testCase.width, testCase.height);
        EXPECT_EQ(ZemHelper::GetPhoneType(), testCase.phoneType) << "screen width " << testCase.width;
        EXPECT_EQ(ZemHelper::GetAtlasPhoneType(), testCase.atlasPhoneType) << "screen width " << testCase.width;
        EXPECT_EQ(ZemHelper::IsHD(), testCase.isHighResolution) << "screen width " << testCase.width;
    }
}

TEST(Queries, AUnitIsUnlockedWithItsFirstLevel) {
    World world;
    GameData::UnitCollection knight;
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, /*isEntryAvailable=*/true));
    // Six levels exist now, but all of them are still locked. Neither an empty list nor a list
    // without an unlocked first level may unlock the unit.
    knight.upgradeStats.resize(6);
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, /*isEntryAvailable=*/true));
    knight.upgradeStats[0].unlocked = true;
    EXPECT_TRUE(ZemHelper::IsUnitUnlocked(knight, /*isEntryAvailable=*/true));
    EXPECT_FALSE(ZemHelper::IsUnitUnlocked(knight, /*isEntryAvailable=*/false));

    EXPECT_EQ(ZemHelper::ParseUpgradeItem(UpgradeItem::SKILLC_5), "SKILLC_5");
}
