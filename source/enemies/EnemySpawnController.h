#pragma once

#include <memory>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "engine/Engine.h"

class EnemyController;
struct EnemySpawn;

/// Holds the points between which the members of an enemy group wander. Only the captain, the enemy that leads the
/// group, has such points, and all members share them. Each member reserves the point to which it walks.
class EnemySpawnController : public Behaviour {
public:
    using Points = std::vector<std::unique_ptr<BattlePoint>>;

    inline static Registry<EnemySpawnController> enemySpawnConts;

    /// Returns the data of the group that this enemy leads, or null if it leads none.
    EnemySpawn* CurEnemySpawn() const { return _curEnemySpawn.get(); }
    void CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn);
    const Points& WanderPoints() const { return wanderPoints; }
    void GenerateWanderPoints(float radius);
    /// Adds a point to the grid if there is none at this position yet, and returns whether it has done so. `localPos`
    /// is relative to the group's position.
    bool CanAddToWanderPoints(vec3 localPos);
    /// Occupies a random free point for the caller and returns its position. If no point is free, returns the caller's
    /// position.
    vec3 GetRandomWanderPoint(Object* caller);
    /// Returns the free point nearest to this enemy, or null. If `callerPos` is to the lower left of `facingPos`, for
    /// example, only points to the lower left of `facingPos` are considered.
    BattlePoint* GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const;
    /// Returns the `EnemySpawnController` of each other enemy within `radius` of this one.
    std::vector<EnemySpawnController*> FindAttachedControls(float radius);

    void OnCreated() override { enemySpawnConts.Add(this); }

private:
    std::shared_ptr<EnemySpawn> _curEnemySpawn;
    Points wanderPoints;
    DESCRIBE(EnemySpawnController, ())
};
