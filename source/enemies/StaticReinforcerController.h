#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/TriggerCounter.h"
#include "core/CachedTransformObject.h"

class EnemyController;
struct EnemySpawn;

/// A point of the stage that calls enemy groups one after another, once a trigger (a named event of the stage) has
/// fired. The called enemies walk along a route and gather at its end.
///
/// The `EnemySpawn` record of this point describes the calls. Its list `reinforcements` contains the names of the
/// groups, and pauses between them. Its number `spawnCount` is how many entries of this list are used. If the list has
/// fewer entries, it is repeated.
class StaticReinforcerController : public CachedTransformObject {
public:
    using Enemies = std::vector<EnemyController*>;

    /// Keeps a copy of `spawn`, which lists the groups to call. Then waits for the trigger that starts the calls.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    const EnemySpawn* AssignedEnemySpawn() const { return _assignedEnemySpawn.get(); }
    /// Called when a trigger, a named event of the stage, has fired. Activates each StaticReinforcerController that has
    /// waited for this trigger.
    static void CheckTrigger(const std::string& triggerName);
    /// Called when an enemy is defeated. If the enemy has followed the route of a StaticReinforcerController, counts
    /// the defeat there. Some triggers fire after a certain number of defeats.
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
    /// The triggers that have fired so far, in one list for each set in `EnemySpawn::assignedMultiTriggers`. The calls
    /// begin when all triggers of one set have fired. Empty if the calls wait for a single trigger.
    std::vector<std::vector<std::string>> multiTriggers;
    TriggerCounter enemySpawnTriggerSets;
    bool hasBeenActivated = false;
    float spawnTimer = 0;
    /// The index of the next entry in `EnemySpawn::reinforcements`, the list of groups and pauses. The index does not
    /// return to 0 when the list is repeated.
    int reinforcementCount = 0;
    int setCount = 0;   // how many groups have been called
    int pathCount = 0;  // to how many locations of the route the newest group has been sent
    int defeatedReinforcementCount = 0;
    int _totalSpawns = 0;
    /// The called enemies that follow the route from location to location. They stay in this list at the end of the
    /// route, until they are defeated.
    Registry<EnemyController> reinforcements;
    /// The called enemies that wait at the last location of the route, or are on their way there. Enemies that do not
    /// follow the route are added as soon as they are called.
    Registry<EnemyController> finalReinforcements;
    inline static Registry<StaticReinforcerController> staticReinforcers;
    DESCRIBE(StaticReinforcerController, (CachedTransformObject), reinforcementCount, defeatedReinforcementCount)
};
