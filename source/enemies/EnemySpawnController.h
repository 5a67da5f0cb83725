#pragma once

#include <memory>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "engine/Engine.h"

class EnemyController;
struct EnemySpawn;

/// The points between which the members of an enemy group wander. They form a diagonal grid around the group's spawn
/// position. Only the component of the group's captain is in use. A member occupies the point to which it walks until
/// it chooses the next one.
class EnemySpawnController : public Behaviour {
public:
    using Points = std::vector<std::unique_ptr<BattlePoint>>;

    inline static Registry<EnemySpawnController> enemySpawnConts;

    /// Returns the record of the group, or null while the enemy is no captain.
    EnemySpawn* CurEnemySpawn() const { return _curEnemySpawn.get(); }
    void CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn);
    const Points& WanderPoints() const { return wanderPoints; }
    void GenerateWanderPoints(float radius);
    /// Adds a point to the grid. Returns false if there is already one at this position.
    bool CanAddToWanderPoints(vec3 localPos);
    /// Returns a random free point and occupies it for the caller. Returns the caller's position if no point is free.
    vec3 GetRandomWanderPoint(Object* caller);
    /// Returns the free point nearest to the captain, or null. From this point, `facingPos` lies in the same direction
    /// (left or right, up or down) as from `callerPos`. So the caller does not have to turn.
    BattlePoint* GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const;
    /// Returns the other components of this kind whose enemies are in range.
    std::vector<EnemySpawnController*> FindAttachedControls(float radius);

    void OnCreated() override { enemySpawnConts.Add(this); }

private:
    std::shared_ptr<EnemySpawn> _curEnemySpawn;
    Points wanderPoints;
    DESCRIBE(EnemySpawnController, ())
};
