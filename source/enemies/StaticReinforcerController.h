#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/TriggerTally.h"
#include "core/CachedTransformObject.h"

class EnemyController;
struct EnemySpawn;

/// A place from which enemies come again and again, once a trigger has woken it. They walk along its target locations
/// and gather at the last one, until somebody comes to fight them.
class StaticReinforcerController : public CachedTransformObject {
public:
    using Enemies = std::vector<EnemyController*>;

    /// Takes a copy, and sleeps.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    const EnemySpawn* AssignedEnemySpawn() const { return _assignedEnemySpawn.get(); }
    static void CheckTrigger(const std::string& triggerName);
    /// One that was called has fallen.
    static void RemoveRecord(EnemyController* enemy);
    /// All whom it can call.
    int TotalSpawns();

    void OnCreated() override { staticReinforcers.Join(this); }
    void OnFrame() override;

private:
    // ---- its plan
    bool MatchEnemySpawnTrigger(const std::string& triggerName);
    const std::string& Entry(int call) const;
    static bool IsDelay(const std::string& entry);
    static float GetDelay(const std::string& entry);
    float CallInterval() const;
    bool WalksByFrame() const;
    bool WalksByInterval() const;

    // ---- calls
    void Call();
    bool HasFinished() const;
    void CallNextGroup(Enemies& walkers);
    std::shared_ptr<EnemySpawn> CopyOf(const EnemySpawn& planned);
    void Place(const Enemies& group, const EnemySpawn& record) const;

    // ---- their way
    static vec3 Anchor(const EnemyController* enemy);
    static bool IsAt(vec3 place, vec3 other);
    void MoveReinforcements();
    void GatherThoseWhoHaveArrived();
    void ArrangeFinalReinforcements();
    void Keep(Registry<EnemyController>& list, EnemyController* enemy);
    void OnGone(Object* enemy);

    std::shared_ptr<EnemySpawn> _assignedEnemySpawn;
    std::vector<std::vector<std::string>> multiTriggers;  // that have fired, of each set
    TriggerTally enemySpawnTriggerSets;
    bool wasWoken = false;
    float spawnTimer = 0;
    int reinforcementCount = 0;  // the next call, delays included
    int setCount = 0;            // groups that were called
    int pathCount = 0;           // times that the others were sent further
    int defeatedReinforcementCount = 0;
    int _totalSpawns = 0;
    Registry<EnemyController> reinforcements;       // on their way
    Registry<EnemyController> finalReinforcements;  // at its end
    inline static Registry<StaticReinforcerController> staticReinforcers;
    DESCRIBE(StaticReinforcerController, (CachedTransformObject), reinforcementCount, defeatedReinforcementCount)
};
