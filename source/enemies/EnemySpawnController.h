#pragma once

#include <memory>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "engine/Engine.h"

class EnemyController;
struct EnemySpawn;

/// Lets the members of an enemy group wander between places. The places form a flat honeycomb around the group's spawn
/// position. Only the component of the group's captain is in use. When a member sets off for a place, it occupies this
/// place until it chooses the next one.
class EnemySpawnController : public Behaviour {
public:
    using Points = std::vector<std::unique_ptr<BattlePoint>>;

    inline static Registry<EnemySpawnController> enemySpawnConts;

    /// Returns the record of the group, or null while the enemy is no captain.
    EnemySpawn* CurEnemySpawn() const { return _curEnemySpawn.get(); }
    void CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn);
    const Points& WanderPoints() const { return wanderPoints; }
    void GenerateWanderPoints(float radius);
    /// Adds a place. Returns false if there is already one at this position.
    bool CanAddToWanderPoints(vec3 localPos);
    /// Returns a random free place and occupies it for the caller. Returns the caller's position if no place is free.
    vec3 GetRandomWanderPoint(Object* caller);
    /// Returns the free place nearest to the captain, or null. Only considers places from which `facingPos` is on the
    /// same side (left or right, up or down) as from `callerPos`.
    BattlePoint* GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const;
    std::vector<EnemySpawnController*> FindAttachedControls(float radius);

    void OnCreated() override { enemySpawnConts.Add(this); }

private:
    std::shared_ptr<EnemySpawn> _curEnemySpawn;
    Points wanderPoints;
    DESCRIBE(EnemySpawnController, ())
};
