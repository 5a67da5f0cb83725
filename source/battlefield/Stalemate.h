#pragma once

#include <algorithm>
#include <limits>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// Recognises stalemates: fights that never end because healing is as strong as the attacks. After some time without
/// progress, nobody can heal any more. Progress means that the enemies have become weaker, or that a new enemy has
/// joined the fight. Enemies that were summoned by other enemies do not count as new.
namespace Stalemate {

/// The time without progress after which nobody can heal. The summoner can set at least one new trap in this time,
/// which may be the only way to win.
constexpr float SECONDS_UNTIL_STALEMATE = 90;

inline float lastProgressTime = 0;
inline std::pair<int, int> lowestHealth;  // the lowest results of TotalEnemyHealth so far

/// Returns two sums: the health of the active enemies whose defeat gives mana, and the health of all other active
/// enemies.
inline std::pair<int, int> TotalEnemyHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
}
/// Called when the fight has made progress. Restarts the time until a stalemate, and stores the present health of the
/// enemies that give mana. That of the others is stored when an enemy is hurt next.
inline void ReportProgress() {
    lastProgressTime = Time::Now();
    lowestHealth = {TotalEnemyHealth().first, std::numeric_limits<int>::max()};
}
/// Called when an enemy has been hurt. Restarts the time until a stalemate if the enemies have less health than at the
/// last progress.
inline void CheckForProgress() {
    const auto [manaEnemyHealth, otherEnemyHealth] = TotalEnemyHealth();
    if (manaEnemyHealth < lowestHealth.first) return ReportProgress();
    if (otherEnemyHealth == 0 || otherEnemyHealth >= lowestHealth.second) return;
    lastProgressTime = Time::Now();
    lowestHealth.second = otherEnemyHealth;
}
/// Whether the fight has made no progress for so long that nobody can heal any more.
inline bool HasBegun() {
    return !EnemyController::activeEnemies.Empty() && Time::Now() - lastProgressTime > SECONDS_UNTIL_STALEMATE;
}

}  // namespace Stalemate
