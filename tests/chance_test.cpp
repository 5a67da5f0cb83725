#include <gtest/gtest.h>

#include <set>

#include "engine/data/Chance.h"

TEST(ChanceTest, TheSameSeedGivesTheSameNumbersEverywhere) {
    const auto draw = [] {
        std::vector<int> numbers;
        for (int i = 0; i < 4; ++i) numbers.push_back(Chance::IntBelow(0, 1000));
        return numbers;
    };
    Chance::Seed(7);
    const std::vector<int> first = draw();
    EXPECT_EQ(first, (std::vector<int>{978, 409, 887, 146}))
        << "with other numbers, old recordings would end differently";
    const float between = Chance::Between(-1, 1);

    Chance::Seed(7);
    Chance::SeedShuffles(1);
    EXPECT_EQ(Chance::IntBelowForShuffle(5, 6), 5);
    EXPECT_EQ(draw(), first) << "shuffles must not change the other numbers";
    EXPECT_EQ(Chance::Between(-1, 1), between);

    Chance::SetRunSeed(2);
    Chance::Seed(7);
    EXPECT_NE(draw(), first);
}

TEST(ChanceTest, NumbersStayWithinTheirBoundsAndCoverThem) {
    Chance::Seed(1);
    std::set<int> integers;
    float minValue = 9, maxValue = 0;
    vec2 pointSum(0);
    for (int i = 0; i < 20000; ++i) {
        integers.insert(Chance::IntBelow(-2, 3));
        const float value = Chance::Between(1, 2);
        minValue = std::min(minValue, value);
        maxValue = std::max(maxValue, value);
        const vec2 point = Chance::PointInUnitDisc();
        ASSERT_LE(glm::length(point), 1.0001f);
        pointSum += point;
    }
    EXPECT_EQ(integers, (std::set<int>{-2, -1, 0, 1, 2}));
    EXPECT_GE(minValue, 1);
    EXPECT_LT(minValue, 1.001f);
    EXPECT_LE(maxValue, 2);
    EXPECT_GT(maxValue, 1.999f);
    EXPECT_LT(glm::length(pointSum), 400) << "the points must be spread evenly over the disc";
    EXPECT_EQ(Chance::IntBelow(4, 4), 4);

    int negative = 0;
    for (int i = 0; i < 1000; ++i) negative += Chance::IntBelow(-2147483647 - 1, 2147483647) < 0;
    EXPECT_NEAR(negative, 500, 100) << "the widest range there is";
}
