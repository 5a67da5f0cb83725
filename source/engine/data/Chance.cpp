#include "engine/data/Chance.h"

namespace {
/// A PCG generator, after Melissa O'Neill. It uses only whole numbers, so it gives the same results on every machine.
struct Generator {
    std::uint64_t state;

    explicit Generator(std::int32_t seed) { Seed(seed, 0); }
    void Seed(std::int32_t seed, std::int32_t salt) {
        state =
            (static_cast<std::uint64_t>(static_cast<std::uint32_t>(salt)) << 32 | static_cast<std::uint32_t>(seed)) +
            1442695040888963407u;
        Next();
        Next();
    }
    std::uint32_t Next() {
        const std::uint64_t old = state;
        state = old * 6364136223846793005u + 1442695040888963407u;
        const auto mixed = static_cast<std::uint32_t>(((old >> 18) ^ old) >> 27);
        const auto turn = static_cast<std::uint32_t>(old >> 59);
        return mixed >> turn | mixed << (-turn & 31);
    }
    int Whole(int from, int below) {
        if (below <= from) return from;
        const std::uint64_t range = static_cast<std::uint64_t>(static_cast<std::int64_t>(below) - from);
        return static_cast<int>(from + static_cast<std::int64_t>(range * Next() >> 32));
    }
};

std::int32_t salt = 0;
Generator luck(0), shuffles(0);
}  // namespace

void Chance::Seed(std::int32_t seed) { luck.Seed(seed, salt); }
int Chance::Whole(int from, int below) { return luck.Whole(from, below); }

float Chance::Between(float from, float to) {
    constexpr double LAST = 0xFFFFFF;  // a float has 24 significant bits
    const double fraction = static_cast<double>(luck.Next() >> 8) / LAST;
    const double a = static_cast<double>(from), b = static_cast<double>(to);
    return static_cast<float>(a + (b - a) * fraction);
}

vec2 Chance::InDisc() {
    while (true) {
        const float x = Between(-1, 1);
        const float y = Between(-1, 1);
        if (x * x + y * y <= 1) return {x, y};
    }
}

void Chance::SeedShuffles(std::int32_t seed) { shuffles.Seed(seed, salt); }
int Chance::ShuffleWhole(int from, int below) { return shuffles.Whole(from, below); }

void Chance::Join(std::int32_t with) {
    salt = with;
    Seed(0);
    SeedShuffles(0);
}
