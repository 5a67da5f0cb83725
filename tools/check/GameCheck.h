#pragma once

#include <vector>

#include "engine/data/Faults.h"

/// All that would silently not work in the game's content, in the order of the files. Wants a world of its own, with
/// the baked content.
std::vector<Fault> GameCheck();
