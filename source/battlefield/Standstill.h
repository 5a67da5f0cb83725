#pragma once

#include <algorithm>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// A cure can be as strong as the blows, on one side or on both, and such a fight would never end. So nobody is cured
/// any more when for a while no enemy worth mana has come, and those who fight are no weaker than before. Whoever is
/// called in the middle of a fight is worth none: there could always be another.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds; a trap is ready again sooner

inline float lastStir = 0;
inline std::pair<int, int> leastHealth;

/// Of those who are worth mana; only between equals do the others count.
inline std::pair<int, int> EnemiesHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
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
