#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"

/// The game's random numbers. Everything that can change a battle shares one generator, so equal seeds give equal
/// battles. Shuffles use a second generator, so that shuffling a list never changes a battle.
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
/// the generator for shuffles, so the call does not change a battle.
int IntBelowForShuffle(int from, int below);

/// Sets a number on which all later random numbers depend, and restarts both generators. The game calls this once at
/// its start. If `runSeed` is the same in two runs of the game, the random numbers are the same, too.
void SetRunSeed(std::int32_t runSeed);

}  // namespace Chance
