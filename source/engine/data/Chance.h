#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

/// The game's random numbers. Equal seeds give equal numbers. Shuffles have a generator of their own, so a shuffle does
/// not change the numbers that other code gets.
namespace Chance {

void Seed(std::int32_t seed);
/// Returns a random whole number that is at least `from` and less than `below`. Returns `from` if the range is empty.
int IntBelow(int from, int below);
/// Returns a random element of a list that is not empty.
template <class T>
const T& OneOf(const std::vector<T>& list) {
    return list[static_cast<std::size_t>(IntBelow(0, static_cast<int>(list.size())))];
}
/// Returns a random number between `from` and `to`, both included.
float Between(float from, float to);
/// Returns a random point in a circle with radius 1 around (0, 0).
vec2 PointInUnitDisc();

void SeedShuffles(std::int32_t seed);
/// Returns a random whole number that is at least `from` and less than `below`, or `from` if the range is empty. Uses
/// the generator for shuffles.
int IntBelowForShuffle(int from, int below);

/// Restarts the random numbers and the shuffles, and makes all later ones depend on `runSeed`. The game calls this with
/// a random number when it starts, so that each run is different.
void SetRunSeed(std::int32_t runSeed);

}  // namespace Chance
