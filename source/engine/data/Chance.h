#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

/// The game's luck. One generator is shared by everybody, so the same seed gives the same battle; shuffles have their
/// own, so that a shuffled list never changes a fight.
namespace Chance {

void Seed(std::int32_t seed);
/// From the lower bound up to, but without, the upper one.
int Whole(int from, int below);
/// Any of a list that is not empty.
template <class T>
const T& OneOf(const std::vector<T>& list) {
    return list[static_cast<std::size_t>(Whole(0, static_cast<int>(list.size())))];
}
/// Both ends may come up.
float Between(float from, float to);
vec2 InDisc();

void SeedShuffles(std::int32_t seed);
int ShuffleWhole(int from, int below);

/// Joins every seed that is set from now on, so that one number decides a whole run.
void Join(std::int32_t salt);

}  // namespace Chance
