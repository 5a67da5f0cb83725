/*
 * Pins the exact numbers that a seed gives and checks the bounds of each kind of draw. Chance
 * keeps its state outside the tests, so both seed it first, and the result of a draw depends on
 * the draws before it. The first test seeds again and compares, the second draws many numbers and
 * looks at extremes and sums.
 */
#include <gtest/gtest.h>

#include <limits>
#include <set>

#include "engine/data/Chance.h"

TEST(ChanceTest, TheSameSeedGivesTheSameNumbersEverywhere) {
    const auto drawFour = [] {
        std::vector<int> numbers;
        for (int i = 0; i < 4; ++i) numbers.push_back(Chance::IntBelow(0, 1000));
        return numbers;
    };
    Chance::Seed(7);
    const std::vector<int> firstNumbers = drawFour();
    EXPECT_EQ(firstNumbers, (std::vector<int>{978, 409, 887, 146}))
        << "with other numbers, old recordings would end differently";
    const float nextNumber = Chance::Between(-1, 1);

    Chance::Seed(7);
    // The shuffles have a sequence of their own, so a shuffle number drawn before drawFour must
    // not move it on.
    Chance::SeedShuffles(1);
    EXPECT_EQ(Chance::IntBelowForShuffle(5, 6), 5);
    EXPECT_EQ(drawFour(), firstNumbers) << "shuffles must not change the other numbers";
    EXPECT_EQ(Chance::Between(-1, 1), nextNumber);

    Chance::SetRunSeed(2);
    Chance::Seed(7);
    EXPECT_NE(drawFour(), firstNumbers) << "another run seed must give other numbers";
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
    // With 20000 points, this allows a mean at most 400 / 20000 = 0.02 away from the centre.
    EXPECT_LT(glm::length(pointSum), 400) << "the points must be spread evenly over the disc";
    EXPECT_EQ(Chance::IntBelow(4, 4), 4) << "an empty range gives its lower end";

    using Limits = std::numeric_limits<int>;
    int negativeCount = 0;
    // This range is wider than the largest int, so its width cannot be calculated as an int.
    for (int i = 0; i < 1000; ++i) negativeCount += Chance::IntBelow(Limits::min(), Limits::max()) < 0;
    EXPECT_NEAR(negativeCount, 500, 100) << "half the numbers of the widest range are negative";
}
