/*
 * Checks the arithmetic and the text formats of the battle's records, without a world or an
 * interface. Each test fills a record by hand and compares what its functions return: stats built
 * from base, modifier and multiplier, triggers of enemy groups, the units and cards of a stage,
 * and records read from one line of text. Several steps build on the values left by the step
 * before, so their order within a test matters.
 */
#include <gtest/gtest.h>

#include <array>

#include "engine/data/TypeOf.h"
#include "records/DamageInfo.h"
#include "records/GameData.h"
#include "records/PlayerClassType.h"
#include "records/SceneInfoData.h"
#include "records/SkillPath.h"
#include "records/StatInfo.h"
#include "records/UnitSkill.h"

// A stat is (base + modifier) * multiplier. The current value counts just once, when it has to
// serve as a missing base.
TEST(BattleRecords, AStatIsCalculatedFromItsFourNumbers) {
    CharacterDetail detail;
    detail.health = 250;
    EXPECT_EQ(detail.Health(), 250) << "without a base value, the current value becomes the base";
    detail.modHealth = 50;
    detail.mtpHealth = 2;
    // The first call has stored 250 as the base, so this lower value is not picked up.
    detail.health = 10;
    EXPECT_EQ(detail.Health(), 600) << "(250 + 50) * 2, whatever the current health is";

    // The base below has a minimum of 0, so this range is used instead: 3 * 1.5 = 4.5 becomes 4,
    // and 5 * 1.5 = 7.5 becomes 8.
    detail.attackValueRange = {3, 5};
    detail.baseAttackValueRange = {0, 9};  // with a minimum of 0, this does not count as a base
    detail.mtpAttackValueRange = 1.5f;
    EXPECT_EQ(detail.AttackValueRange().Text(), "4~8") << "halves are rounded to the even number";
    detail.baseMeleeValueRange = {4, 0};  // the base of the melee range needs no maximum
    detail.modMeleeValueRange = {1, 1};
    EXPECT_EQ(detail.MeleeValueRange().Text(), "5~1");
    detail.ailmentResistance = 0.5f;
    EXPECT_EQ(detail.AilmentResistance(), 0) << "for this stat, 0 is a valid base";

    detail.ResetCurrentState();
    EXPECT_EQ(detail.health, 600) << "a reset fills the health up again";
    detail.defense = 0.3f;
    // Unlike the reset before, this one also drops modifiers and multipliers, so the health goes
    // back from 600 to its base of 250.
    detail.ResetToDefault();
    EXPECT_EQ(detail.health, 250);
    EXPECT_EQ(detail.mtpHealth, 1);
    EXPECT_EQ(detail.modMeleeValueRange, ValueRange());
    EXPECT_EQ(detail.defense, 0.3f) << "a value without a base is not reset";
}

TEST(BattleRecords, AGroupMatchesItsTriggerOrACompleteSetOfTriggers) {
    EnemySpawn group;
    EXPECT_FALSE(group.MatchTriggers({"", "A"})) << "the group has no trigger";
    group.assignedTriggerName = "A";
    EXPECT_TRUE(group.MatchTriggers({"A"}));
    // Once there are sets, the single trigger "A" no longer counts. The empty set must not match
    // everything, and additional triggers such as "C" do no harm.
    group.assignedMultiTriggers = {{}, {.triggers = {"A", "B"}}};
    EXPECT_FALSE(group.MatchTriggers({"A"}));
    EXPECT_TRUE(group.MatchTriggers({"A", "B", "C"}));
}

TEST(BattleRecords, AStageListsTheUnitsThatCanBeSummoned) {
    using enum PlayerClassType;
    SceneInfoData::SceneInfo stage;
    // The Knight is listed twice but must appear once among the summonable units. The Rogue is
    // left out there, because its flag is false.
    stage.allowedUnits = {{Knight, true, 3}, {Rogue, false, 2}, {Archer, true, 4}, {Knight, true, 5}};
    EXPECT_TRUE(stage.UnitIsAllowedToSummon(Rogue)) << "this does not depend on `summonable`";
    EXPECT_EQ(stage.AllowedUnitIndex(Archer), 2);
    EXPECT_EQ(stage.AllowedUnitIndex(Wizard), -1);
    EXPECT_EQ(stage.GetSummonables(/*gameData=*/nullptr), (std::vector{Knight, Archer}));
    GameData data;
    data.unitRecruits.emplace_back().classType = Archer;
    EXPECT_EQ(stage.GetSummonables(&data), std::vector{Knight}) << "the tavern offers the Archer";

    // A deck has at most five cards, and begins with five if `summonCardsAmt` is 0.
    for (const auto [cardCount, unlockCount, maxAmount] : {std::array{0, 2, 5}, {2, 1, 3}, {4, 3, 5}}) {
        // The unlocked cards are added and the sum is cut off at five: 0 counts as 5, so 5 + 2
        // gives 5, while 2 + 1 gives 3 and 4 + 3 gives 5.
        stage.summonCardsAmt = cardCount;
        stage.cardUnlocks.resize(unlockCount);
        EXPECT_EQ(stage.MaxSummonableAmt(), maxAmount);
    }
}

TEST(BattleRecords, SkillPathsBuffsAndDamageFitInOneLine) {
    // The comma separates entries of the list, so each skill name becomes a step of the path with
    // one skill in it.
    const auto path = FromText<std::vector<LvlUpSkillsInfo>>("SuretyStrike, ShinyArmor");
    ASSERT_TRUE(path && path->size() == 2);
    EXPECT_EQ(path->back().skillsInfos.at(0).skills, std::vector{UnitSkill::ShinyArmor});
    const auto buff = FromText<StatInfo>("Defense 0.1");
    ASSERT_TRUE(buff);
    EXPECT_EQ(buff->affectedStat, BuffType::Defense);
    EXPECT_EQ(buff->increStatValue, 0.1f);
    const auto damage = FromText<DamageInfo>("Magic 14 20");
    ASSERT_TRUE(damage);
    EXPECT_EQ(damage->maxDamage, 20);
    EXPECT_TRUE(damage->isRangeAttack) << "members that the line does not contain keep their defaults";
}
