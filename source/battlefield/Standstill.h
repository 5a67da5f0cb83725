#pragma once

#include <algorithm>
#include <limits>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// A cure can be as strong as the blows, on one side or on both, and such a fight would never end. So nobody is cured
/// any more when for a while no enemy worth mana has come, and those who fight are no weaker than before. Whoever is
/// called in the middle of a fight is worth none, as there could always be another.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds; a trap is ready again sooner

inline float lastStir = 0;
inline std::pair<int, int> leastHealth;

/// Of those who are worth mana, and of the others.
inline std::pair<int, int> EnemiesHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
}
/// Something has happened that brings the end nearer. Now it also counts once if the others are beaten.
inline void Break() {
    lastStir = Time::Now();
    leastHealth = {EnemiesHealth().first, std::numeric_limits<int>::max()};
}
/// Somebody has been hurt, and may have been healed before.
inline void Look() {
    const auto [worthy, others] = EnemiesHealth();
    if (worthy < leastHealth.first) return Break();
    if (others == 0 || others >= leastHealth.second) return;
    lastStir = Time::Now();
    leastHealth.second = others;
}
inline bool IsThere() { return !EnemyController::activeEnemies.Empty() && Time::Now() - lastStir > BEGINS_AFTER; }

}  // namespace Standstill
