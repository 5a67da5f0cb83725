#pragma once

#include <algorithm>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// A cure can be as strong as the blows, on one side or on both, and such a fight would never end. So nobody is cured
/// any more when it has not got on for a while: no enemy has come, and those who fight are no weaker than before. Whom
/// an enemy has called does not count until all others have fallen: it could go on calling.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds; a trap is ready again sooner

inline float lastStir = 0;
inline std::pair<int, int> leastHealth;

/// Of those who have come by themselves, and then of those who were called.
inline std::pair<int, int> EnemiesHealth() {
    int own = 0, called = 0;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->IsCalled() ? called : own) += std::max(enemy->enemyDetail.health, 0);
    return {own, own > 0 ? 0 : called};
}
/// Something has happened that brings the end nearer.
inline void Break() {
    lastStir = Time::Now();
    leastHealth = EnemiesHealth();
}
/// Somebody has been hurt, and may have been healed before.
inline void Look() {
    if (EnemiesHealth() < leastHealth) Break();
}
inline bool IsThere() { return !EnemyController::activeEnemies.Empty() && Time::Now() - lastStir > BEGINS_AFTER; }

}  // namespace Standstill
