#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/TriggerCounter.h"
#include "core/CachedTransformObject.h"

class EnemyController;
struct EnemySpawn;

/// A point of the stage that calls enemy groups one after another. It begins when a trigger, an event of the stage,
/// fires. The enemies walk along a route and gather at its end until a unit comes to fight them.
///
/// The list `reinforcements` in the `EnemySpawn` of this point names the groups and the pauses between them.
/// `spawnCount` is the number of entries to use. If the list is shorter, it starts again.
class StaticReinforcerController : public CachedTransformObject {
public:
    using Enemies = std::vector<EnemyController*>;

    /// Keeps a copy of `spawn`, which lists the groups to call. Then waits for the trigger that starts the calls.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    const EnemySpawn* AssignedEnemySpawn() const { return _assignedEnemySpawn.get(); }
    /// Activates all reinforcers that wait for this trigger.
    static void CheckTrigger(const std::string& triggerName);
    /// Called when an enemy that a reinforcer has called is defeated. Counts the enemy, because the reinforcer can fire
    /// triggers after a number of defeats.
    static void RemoveRecord(EnemyController* enemy);
    /// Returns how many enemies come in all groups together.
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
    // An enemy either walks from location to location by itself, or moves on by one location with each call.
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
    /// The triggers that have fired. The reinforcer can wait for several sets of triggers, so there is one list for
    /// each set. The reinforcer begins when one set is complete.
    std::vector<std::vector<std::string>> multiTriggers;
    TriggerCounter enemySpawnTriggerSets;
    bool hasBeenActivated = false;
    float spawnTimer = 0;
    int reinforcementCount = 0;  // how many entries of the list have been used: groups and pauses
    int setCount = 0;            // how many of these entries were groups
    int pathCount = 0;           // how often the newest group has moved on to another location
    int defeatedReinforcementCount = 0;
    int _totalSpawns = 0;
    /// All called enemies that walk from location to location, even after they have reached the last one.
    Registry<EnemyController> reinforcements;
    /// Only the called enemies that wait at the last location or are on the way there.
    Registry<EnemyController> finalReinforcements;
    inline static Registry<StaticReinforcerController> staticReinforcers;
    DESCRIBE(StaticReinforcerController, (CachedTransformObject), reinforcementCount, defeatedReinforcementCount)
};
