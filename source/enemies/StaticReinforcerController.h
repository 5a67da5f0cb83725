#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/TriggerCounter.h"
#include "core/CachedTransformObject.h"

class EnemyController;
struct EnemySpawn;

/// A place where groups of enemies appear, one after another. This begins when a trigger, a named event of the stage,
/// has fired. The enemies walk along a route and gather at its end.
///
/// The groups are listed in an `EnemySpawn` record: `reinforcements` contains their names, and pauses between them.
/// `spawnCount` is the number of entries to use. If the list is shorter, it is repeated.
class StaticReinforcerController : public CachedTransformObject {
public:
    using Enemies = std::vector<EnemyController*>;

    /// Sets the record that lists the enemy groups, and keeps a copy of it. The first group appears after the trigger
    /// (a named event of the stage) for which this record waits.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    const EnemySpawn* AssignedEnemySpawn() const { return _assignedEnemySpawn.get(); }
    /// Called when a trigger, a named event of the stage, has fired. Activates each StaticReinforcerController that has
    /// waited for this trigger.
    static void CheckTrigger(const std::string& triggerName);
    /// Called when an enemy is defeated. If a StaticReinforcerController has sent the enemy along its route, this
    /// controller counts the defeat. Triggers (named events of the stage) can fire after a certain number of defeats.
    static void RemoveRecord(EnemyController* enemy);
    /// Returns how many enemies this object lets appear in the whole battle, as planned in its record.
    int TotalSpawns();

    void OnCreated() override { staticReinforcers.Add(this); }
    void OnFrame() override;

private:
    // ---- the list of groups and pauses
    bool MatchEnemySpawnTrigger(const std::string& triggerName);
    const std::string& ListEntry(int entryIndex) const;
    static bool IsDelay(const std::string& entry);
    static float GetDelay(const std::string& entry);
    float CallInterval() const;
    // How the called enemies get from one location to the next: by themselves, or by one location after each interval.
    // If both functions return false, the enemies stay at the first location.
    bool EnemiesWalkByThemselves() const;
    bool MovesEnemiesAtEachCall() const;

    // ---- calls
    void ProcessNextEntry();
    bool HasFinished() const;
    void CallNextGroup(Enemies& walkers);
    std::shared_ptr<EnemySpawn> MakeSpawnFrom(const EnemySpawn& plannedGroup);
    void PlaceGroup(const Enemies& group, const EnemySpawn& record) const;

    // ---- movement of the called enemies
    static vec3 GroupDestination(const EnemyController* enemy);
    static bool IsAt(vec3 position, vec3 target);
    void MoveReinforcements();
    void CollectArrivedEnemies();
    void ArrangeFinalReinforcements();
    void AddUntilDisabled(Registry<EnemyController>& list, EnemyController* enemy);
    void OnEnemyDisabled(Object* enemy);

    std::shared_ptr<EnemySpawn> _assignedEnemySpawn;
    /// The triggers (named events of the stage) that have fired so far, if the first group waits for several. Each
    /// inner list belongs to one set of triggers in `EnemySpawn::assignedMultiTriggers`.
    std::vector<std::vector<std::string>> multiTriggers;
    TriggerCounter enemySpawnTriggerSets;
    bool hasBeenActivated = false;
    float spawnTimer = 0;
    /// The index of the next entry in `EnemySpawn::reinforcements`, the list of groups and pauses. If the list is
    /// repeated, the index grows beyond the end of the list.
    int reinforcementCount = 0;
    int setCount = 0;   // how many enemy groups have appeared
    int pathCount = 0;  // where the newest group was sent last: 1 is the first location of the route
    int defeatedReinforcementCount = 0;
    int _totalSpawns = 0;
    /// The living enemies that walk along the route or have reached its end.
    Registry<EnemyController> reinforcements;
    /// The enemies that wait at the end of the reinforcer's route, or are on the last part of the way there. Enemies of
    /// groups that do not follow this route are added as soon as they appear.
    Registry<EnemyController> finalReinforcements;
    inline static Registry<StaticReinforcerController> staticReinforcers;
    DESCRIBE(StaticReinforcerController, (CachedTransformObject), reinforcementCount, defeatedReinforcementCount)
};
