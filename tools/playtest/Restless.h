#pragma once

/// Stretches of play by somebody who touches everything at random, at any moment, all over the game. Afterwards the way
/// to the map must still be free, and nothing may have gone wrong. Each has a seed. One that fails is told with all its
/// touches as a scenario. True if none did.
bool PlayRestless(int stretches, int first, int atOnce);
