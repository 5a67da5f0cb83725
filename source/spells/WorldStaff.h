#pragma once

#include "engine/Engine.h"

/// Casts the abilities that have no unit behind them, those of traps and enemies.
class WorldStaff : public Behaviour {
    DESCRIBE(WorldStaff, ())
};
