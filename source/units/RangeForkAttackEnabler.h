#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "units/PlayerController.h"

/// A buff that can add shots to each shot of a unit. These additional shots, the forks, fly at other enemies.
class RangeForkAttackEnabler : public CachedTransformObject {
public:
    /// The damage of a fork, an additional shot at another enemy, as a multiple of the main shot's damage.
    float damageMtp = 1;
    /// The largest angle between the main shot and a fork, an additional shot at another enemy, in degrees.
    float maxForkAngle = 30;

    /// The chance, in percent, that a fork is fired. Forks are additional shots at other enemies.
    int OnGoingBuffPercent() const { return onGoingBuffPercent; }
    void OnGoingBuffPercent(int percent);
    /// The largest number of forks that are fired with one shot. Forks are additional shots at other enemies.
    int MaxForkedTarget() const { return maxForkCount; }
    void MaxForkedTarget(int count) { maxForkCount = count; }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnShootingProjectile(PlayerController* shooter, const PlayerController::Shot& shot);
    Sequence DamageEnemies(std::vector<LifeRef<EnemyController>> enemies, int damage, float flightSeconds);

    int onGoingBuffPercent = 0, maxForkCount = 0;
    DESCRIBE(RangeForkAttackEnabler, (CachedTransformObject), damageMtp, maxForkAngle)
};
