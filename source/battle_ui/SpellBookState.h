#pragma once

#include "engine/data/Describe.h"

/// The open page of the spell book, the panel with the cards for summoning and upgrading units.
ENUM(SpellBookState, Close, ShowSummonCards, ShowUpgradeCards)
