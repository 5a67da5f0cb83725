#pragma once

#include <memory>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "engine/Engine.h"

class EnemyController;
struct EnemySpawn;

/// The places between which the members of a group wander: a flat honeycomb round the place where they belong. It lies
/// on the group's captain. Each wanderer holds the place that it walks to until it chooses the next.
class EnemySpawnController : public Behaviour {
public:
    using Points = std::vector<std::unique_ptr<BattlePoint>>;

    inline static Registry<EnemySpawnController> enemySpawnConts;

    /// None while its enemy leads nobody.
    EnemySpawn* CurEnemySpawn() const { return _curEnemySpawn.get(); }
    void CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn);
    const Points& WanderPoints() const { return wanderPoints; }
    void GenerateWanderPoints(float radius);
    /// Adds it, unless there is one.
    bool CanAddToWanderPoints(vec3 localPos);
    /// Where the caller stands if nothing is free.
    vec3 GetRandomWanderPoint(Object* caller);
    /// Of the free ones that see the place on the same side as the caller.
    BattlePoint* GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const;
    std::vector<EnemySpawnController*> FindAttachedControls(float radius);

    void OnCreated() override { enemySpawnConts.Join(this); }

private:
    std::shared_ptr<EnemySpawn> _curEnemySpawn;
    Points wanderPoints;
    DESCRIBE(EnemySpawnController, ())
};
