#include "engine/data/Chance.h"

namespace {
/// A PCG generator, after Melissa O'Neill. It uses only whole numbers, so it gives the same results on every machine.
struct Generator {
    std::uint64_t state;

    explicit Generator(std::int32_t seed) { Seed(seed, 0); }
    void Seed(std::int32_t seed, std::int32_t runSeed) {
        state =
            (static_cast<std::uint64_t>(static_cast<std::uint32_t>(runSeed)) << 32 | static_cast<std::uint32_t>(seed)) +
            1442695040888963407u;
        Next();
        Next();
    }
    std::uint32_t Next() {
        const std::uint64_t oldState = state;
        state = oldState * 6364136223846793005u + 1442695040888963407u;
        const auto mixed = static_cast<std::uint32_t>(((oldState >> 18) ^ oldState) >> 27);
        const auto rotation = static_cast<std::uint32_t>(oldState >> 59);
        return mixed >> rotation | mixed << (-rotation & 31);
    }
    int IntBelow(int from, int below) {
        if (below <= from) return from;
        const std::uint64_t range = static_cast<std::uint64_t>(static_cast<std::int64_t>(below) - from);
        return static_cast<int>(from + static_cast<std::int64_t>(range * Next() >> 32));
    }
};

std::int32_t runSeed = 0;
Generator mainGenerator(0), shuffleGenerator(0);
}  // namespace

/// Restarts the main generator. Its numbers also depend on the run seed, which is set once when the game starts.
void Chance::Seed(std::int32_t seed) { mainGenerator.Seed(seed, runSeed); }
/// Returns a random whole number that is at least `from` and less than `below`.
int Chance::IntBelow(int from, int below) { return mainGenerator.IntBelow(from, below); }

/// Returns a random number between `from` and `to`, both included.
float Chance::Between(float from, float to) {
    // Uses 24 of the 32 random bits, because a float cannot hold more.
    constexpr double MAX_24_BITS = 0xFFFFFF;
    const double fraction = static_cast<double>(mainGenerator.Next() >> 8) / MAX_24_BITS;
    const double a = static_cast<double>(from), b = static_cast<double>(to);
    return static_cast<float>(a + (b - a) * fraction);
}

/// Tries points in the square around the circle until one lies in the circle.
vec2 Chance::PointInUnitDisc() {
    while (true) {
        const float x = Between(-1, 1);
        const float y = Between(-1, 1);
        if (x * x + y * y <= 1) return {x, y};
    }
}

/// Restarts the generator for shuffles. Its numbers also depend on the run seed.
void Chance::SeedShuffles(std::int32_t seed) { shuffleGenerator.Seed(seed, runSeed); }
int Chance::IntBelowForShuffle(int from, int below) { return shuffleGenerator.IntBelow(from, below); }

/// Restarts both generators. All later seeds are combined with the run seed.
void Chance::SetRunSeed(std::int32_t newRunSeed) {
    runSeed = newRunSeed;
    Seed(0);
    SeedShuffles(0);
}
