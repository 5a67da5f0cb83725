#pragma once

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// Whoever strikes nobody can be cured as fast as he is struck, and such a fight would never end. So nobody is cured
/// any more when for a while no enemy has been hurt and none has come.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds; a trap is ready again sooner

inline float lastStir = 0;

inline void Break() { lastStir = Time::Now(); }
inline bool IsThere() { return !EnemyController::activeEnemies.Empty() && Time::Now() - lastStir > BEGINS_AFTER; }

}  // namespace Standstill
