#pragma once

#include <algorithm>
#include <limits>
#include <utility>

#include "enemies/EnemyController.h"
#include "engine/time/Time.h"

/// Recognises stalemates: fights that never end because healing is as strong as the attacks. After some time without
/// progress, nobody can heal any more. Progress means that the enemies have become weaker, that an obstacle has been
/// damaged, or that a new enemy has joined the fight. Enemies that were summoned by other enemies do not count as new.
namespace Stalemate {

/// After this time without progress in a fight, nobody can heal any more. The time is longer than the cooldown of the
/// summoner's trap skill, so that the player can try another trap first.
constexpr float SECONDS_UNTIL_STALEMATE = 90;

inline float lastProgressTime = 0;
/// The total health of the enemies when the fight last made progress. `first` is the sum for the enemies whose defeat
/// gives mana, and `second` the sum for all others.
inline std::pair<int, int> lowestHealth;

/// Returns the total health of the fighting enemies as two sums: `first` for the enemies whose defeat gives mana, and
/// `second` for all others. Enemies that are summoned during the fight usually give no mana. So the first sum shows
/// whether the original enemies become weaker, even if new ones are summoned all the time.
inline std::pair<int, int> TotalEnemyHealth() {
    std::pair<int, int> sum;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All())
        (enemy->enemyDetail.mana > 0 ? sum.first : sum.second) += std::max(enemy->enemyDetail.health, 0);
    return sum;
}
/// Called when the fight has made progress. Restarts the time until a stalemate, and resets `lowestHealth`.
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
/// Whether there is a stalemate: the fight has made no progress for more than 90 seconds. During a stalemate, nobody
/// can heal.
inline bool HasBegun() {
    return !EnemyController::activeEnemies.Empty() && Time::Now() - lastProgressTime > SECONDS_UNTIL_STALEMATE;
}

}  // namespace Stalemate
