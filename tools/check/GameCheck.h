#pragma once

#include <vector>

#include "engine/data/Faults.h"

/// Returns all mistakes in the game's content that would cause no error message in the game, in the order of the files.
/// Needs a World with the baked content that is used for nothing else.
std::vector<Fault> GameCheck();
