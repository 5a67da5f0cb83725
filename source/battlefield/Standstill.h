#pragma once

#include <algorithm>
#include <limits>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// Ends stalemates. Healing can be as strong as the attacks, on one side or on both, and such a fight would never end.
/// So healing stops working if, for a while, no new enemy worth mana has come and the enemies have not become weaker.
/// Enemies that are called during a fight are worth no mana, because there could always be another one.
namespace Standstill {

constexpr float BEGINS_AFTER = 90;  // seconds; longer than a trap takes to be ready again

inline float lastStir = 0;
inline std::pair<int, int> leastHealth;

/// Returns the total health of the active enemies that are worth mana, and of the others.
inline std::pair<int, int> EnemiesHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
}
/// Restarts the waiting time, because something has brought the end of the fight nearer. The lowest health of the
/// enemies is recorded anew from here.
inline void Break() {
    lastStir = Time::Now();
    leastHealth = {EnemiesHealth().first, std::numeric_limits<int>::max()};
}
/// Called when an enemy has been hurt. Restarts the waiting time if the enemies have less health than ever before,
/// since they may have been healed in between.
inline void Look() {
    const auto [worthy, others] = EnemiesHealth();
    if (worthy < leastHealth.first) return Break();
    if (others == 0 || others >= leastHealth.second) return;
    lastStir = Time::Now();
    leastHealth.second = others;
}
inline bool IsThere() { return !EnemyController::activeEnemies.Empty() && Time::Now() - lastStir > BEGINS_AFTER; }

}  // namespace Standstill
