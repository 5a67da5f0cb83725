#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "units/PlayerController.h"

/// A buff that splits each shot of a unit, so that other enemies near the target are shot at, too.
class RangeForkAttackEnabler : public CachedTransformObject {
public:
    float damageMtp = 1;
    float maxForkAngle = 30;  // the largest angle in degrees between the shot and a fork

    /// The chance, in percent, that an enemy near the target is shot at, too.
    int OnGoingBuffPercent() const { return onGoingBuffPercent; }
    void OnGoingBuffPercent(int percent);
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
