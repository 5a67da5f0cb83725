#pragma once

#include <algorithm>
#include <limits>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// Ends stalemates. A fight never ends if healing is as strong as the attacks. So healing stops working when the fight
/// has made no progress for a while. Progress means that the enemies have become weaker, or that a new enemy has come
/// that gives mana. Enemies that other enemies call give no mana, because there could always be another one.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds without progress; longer than the cooldown of a trap

inline float lastStir = 0;
inline std::pair<int, int> leastHealth;

/// Returns two sums: the health of the active enemies that give mana, and the health of the other active enemies.
inline std::pair<int, int> EnemiesHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
}
/// Restarts the waiting time. Called when the fight has made progress. The health that the enemies have now becomes the
/// value that `Look` compares with.
inline void Break() {
    lastStir = Time::Now();
    leastHealth = {EnemiesHealth().first, std::numeric_limits<int>::max()};
}
/// Called when an enemy has been hurt. Restarts the waiting time if the enemies have less health than ever before.
/// Damage that only undoes a heal is no progress.
inline void Look() {
    const auto [worthy, others] = EnemiesHealth();
    if (worthy < leastHealth.first) return Break();
    if (others == 0 || others >= leastHealth.second) return;
    lastStir = Time::Now();
    leastHealth.second = others;
}
inline bool IsThere() { return !EnemyController::activeEnemies.Empty() && Time::Now() - lastStir > BEGINS_AFTER; }

}  // namespace Standstill
