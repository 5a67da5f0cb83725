#pragma once

#include "engine/data/Describe.h"

/// The open page of the spell book.
ENUM(SpellBookState, Close, ShowSummonCards, ShowUpgradeCards)
