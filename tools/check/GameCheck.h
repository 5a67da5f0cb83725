#pragma once

#include <vector>

#include "engine/data/Faults.h"

/// Checks the whole content of the game. Returns all mistakes, including those that the game would silently ignore.
/// Needs a World whose content folder contains the baked content, which the bakers make from `content/`. Use this World
/// for nothing else, because the check deletes its templates.
std::vector<Fault> GameCheck();
