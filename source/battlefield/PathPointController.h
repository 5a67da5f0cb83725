#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoData.h"

class EnemyController;

/// A point of the summoner's way. Her arrival fires the point's name as a trigger, and triggers are what all that is
/// scripted in a stage listens to: `InitiateTriggerEvent("Ford")`.
///
/// This is also the one place where groups of enemies are taken from their pools.
class PathPointController : public Behaviour {
public:
    using Spawn = std::shared_ptr<EnemySpawn>;
    using Spawns = std::vector<Spawn>;
    using Enemies = std::vector<EnemyController*>;

    // ---- the way, without the points that only bend it
    static std::vector<PathPointController*> PathPoints();
    static std::vector<PathPointController*> GetPathPoints() { return PathPoints(); }
    /// On the ground.
    static PathPointController* GetNearestPathPoint(vec3 position);
    static PathPointController* GetPathPointByName(const std::string& name);
    const std::shared_ptr<PathPoint>& GetPathPointDetail() const { return pathPointDetail; }
    void AssignPathPointDetail(std::shared_ptr<PathPoint> point) { pathPointDetail = std::move(point); }
    /// In every frame of the fight: has the summoner come to the point that she walks to?
    static void CheckImpact(vec3 summonerPosition);

    // ---- triggers (PathPointController.Triggers.cpp)
    /// Tells everybody who listens, in a fixed order. A listener may fire other triggers: those are through before the
    /// next listener hears of this one.
    static void InitiateTriggerEvent(const std::string& triggerName);
    /// For who shows the battle: after all who take part in it.
    inline static Event<const std::string&> onTrigger;
    /// The stage wants something to be pointed at here.
    inline static Event<Tut0Type> onExplains;
    /// All that have fired in this battle, each once.
    static const std::vector<std::string>& FiredTriggers() { return triggerLists; }
    /// Somebody new listens: tells all enemies again what has fired so far.
    static void ReinitiateEnemyTrigger();
    static void ReinitiateAnimTrigger();
    static void RevealDisguisedEnemy(const std::string& triggerName);
    /// Pays the stars of a kind that have been earned.
    static void CheckStarScoreConditions(SceneInfoData::StarScoreCondition::Type type,
                                         const std::string& triggerName = {});

    // ---- enemies (PathPointController.Spawning.cpp). A record can be used once; a copy is another record.
    /// Where their author has placed them, after their delays.
    static void SpawnEnemy(const Spawns& enemySpawns);
    static void SpawnEnemyOne(const Spawn& enemySpawn, bool tidyArrangement = true);
    static void SpawnEnemy(const Spawns& enemySpawns, vec3 position, bool tidyArrangement);
    /// Answers who has come: fewer than wanted if the pools are short, or nobody. Untidy ones all stand on one spot.
    static Enemies SpawnEnemy(const Spawn& enemySpawn, vec3 position, bool tidyArrangement);
    /// The members alone. Somebody else places them.
    static Enemies SpawnEnemy(const Spawn& enemySpawn);
    /// For developers: makes whoever is missing in the pools.
    static void SpawnEnemyInstant(const Spawn& enemySpawn);
    /// Places a group around where it belongs.
    static void ArrangeEnemies(const Enemies& enemySet, float radius = 4);
    /// From four on, the last one is the middle.
    static std::vector<vec3> CirclePositions(int posAmt, vec3 midPoint, float radius = 4);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    void CheckArrival(vec3 summonerPosition);

    static bool CanUseEnemySpawn(const Spawn& enemySpawn);
    static Enemies SpawnManually(const Spawn& enemySpawn, vec3 position);
    static void SpawnAfter(float delay, const Spawn& enemySpawn, vec3 position, bool tidyArrangement);
    Sequence SpawnEnemyDelay(float delay, Spawn enemySpawn, vec3 position, bool tidyArrangement);
    Sequence SpawnInNextFrame(Spawn enemySpawn);

    std::shared_ptr<PathPoint> pathPointDetail;
    bool activated = false;  // the summoner was here

    // They live as long as the points.
    inline static Registry<PathPointController> pathPoints;
    inline static std::vector<std::string> triggerLists;
    inline static Spawns usedEnemySpawns;

    DESCRIBE(PathPointController, (), activated, InitiateTriggerEvent)
};
