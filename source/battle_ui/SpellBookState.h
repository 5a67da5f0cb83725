#pragma once

#include "engine/data/Describe.h"

/// The open page of the spell book, the panel with the cards for summoning units and for the summoner's next level.
ENUM(SpellBookState, Close, ShowSummonCards, ShowUpgradeCards)
