#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoData.h"

class EnemyController;

/// A point of the summoner's path. When she reaches the point, it fires a trigger with the point's name. A trigger is a
/// named event of the stage, for which enemies, music or scripted scenes wait.
///
/// The class also has static functions that fire other triggers and spawn groups of enemies.
class PathPointController : public Behaviour {
public:
    using Spawn = std::shared_ptr<EnemySpawn>;
    using Spawns = std::vector<Spawn>;
    using Enemies = std::vector<EnemyController*>;

    // ---- path, without the points that only bend it
    static std::vector<PathPointController*> PathPoints();
    static std::vector<PathPointController*> GetPathPoints() { return PathPoints(); }
    static PathPointController* GetNearestPathPoint(vec3 position);
    static PathPointController* GetPathPointByName(const std::string& name);
    const std::shared_ptr<PathPoint>& GetPathPointDetail() const { return pathPointDetail; }
    void AssignPathPointDetail(std::shared_ptr<PathPoint> point) { pathPointDetail = std::move(point); }
    /// Called in every frame. Fires the trigger of the summoner's next path point if she has reached this point.
    static void CheckImpact(vec3 summonerPosition);

    // ---- triggers (PathPointController.Triggers.cpp)
    /// Fires a trigger, which is a named event of the stage. Calls its listeners in a fixed order.
    static void InitiateTriggerEvent(const std::string& triggerName);
    /// Fires when the battle has reacted to a trigger (a named event of the stage), and passes the trigger's name. The
    /// user interface listens to this event.
    inline static Event<const std::string&> onTrigger;
    /// Fires when the stage asks the user interface to explain something to the player.
    inline static Event<Tut0Type> onExplanationRequested;
    /// Returns the names of all triggers (named events of the stage) that have fired in this battle, each once.
    static const std::vector<std::string>& FiredTriggers() { return triggerLists; }
    /// Repeats all triggers (named events of the stage) that have fired so far, but only for the enemies. Called when
    /// an enemy group begins to wait for a trigger that may already have fired.
    static void ReinitiateEnemyTrigger();
    /// Tries again to start the scripted scenes whose triggers have already fired. Some scenes could not start at that
    /// time. A trigger is a named event of the stage.
    static void ReinitiateAnimTrigger();
    /// Reveals the hidden enemies that wait for this trigger, a named event of the stage.
    static void RevealDisguisedEnemy(const std::string& triggerName);
    /// Gives the player the stars for all conditions of this type that are met now. Each condition gives its stars only
    /// once. The type `Trigger` needs the name of the trigger (a named event of the stage) that has fired, and
    /// `EnemyDefeated` the name of the defeated enemy group.
    static void CheckStarScoreConditions(SceneInfoData::StarScoreCondition::Type type,
                                         const std::string& triggerName = {});

    // ---- enemies (PathPointController.Spawning.cpp). Each record can be used once; a copy counts as a new record.
    /// Spawns groups of enemies. Each entry of `enemySpawns` gives the position of a group, and the delay after which
    /// it appears.
    static void SpawnEnemy(const Spawns& enemySpawns);
    static void SpawnEnemyOne(const Spawn& enemySpawn, bool arrangeInCircle = true);
    static void SpawnEnemy(const Spawns& enemySpawns, vec3 position, bool arrangeInCircle);
    /// Spawns an enemy group at `position` and returns its members. If too few enemies are free, the group is smaller
    /// or empty. With `arrangeInCircle`, the members stand in a circle, otherwise all on one spot. This does not apply
    /// to groups whose data gives the members other places.
    static Enemies SpawnEnemy(const Spawn& enemySpawn, vec3 position, bool arrangeInCircle);
    /// Spawns the members of an enemy group and returns them. The caller then sets their positions.
    static Enemies SpawnEnemy(const Spawn& enemySpawn);
    /// For developers: spawns an enemy group in the next frame. If all enemies of a class are in use, creates new ones
    /// first.
    static void SpawnEnemyInstant(const Spawn& enemySpawn);
    /// Places the members of an enemy group in a circle around the group's spawn position. The circle has at least this
    /// radius, in world units, and is larger for larger groups.
    static void ArrangeEnemies(const Enemies& group, float radius = 4);
    /// Returns positions on a circle around `centre`. If `positionCount` is four or more, the last position is the
    /// centre itself. The circle has at least this radius, in world units, and is larger for more positions.
    static std::vector<vec3> CirclePositions(int positionCount, vec3 centre, float radius = 4);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// If the summoner has reached this point of her path, fires the point's trigger, which is a named event of the
    /// stage.
    void CheckArrival(vec3 summonerPosition);

    /// Returns true if this enemy group has not been spawned yet, and marks the group as spawned. Each group is spawned
    /// only once.
    static bool CanUseEnemySpawn(const Spawn& enemySpawn);
    /// Spawns an enemy group whose data gives each member a place of its own. These places are relative to `position`.
    static Enemies SpawnManually(const Spawn& enemySpawn, vec3 position);
    static void SpawnAfter(float delay, const Spawn& enemySpawn, vec3 position, bool arrangeInCircle);
    Sequence SpawnEnemyDelay(float delay, Spawn enemySpawn, vec3 position, bool arrangeInCircle);
    Sequence SpawnInNextFrame(Spawn enemySpawn);

    std::shared_ptr<PathPoint> pathPointDetail;
    bool activated = false;  // the summoner has reached this point

    // Cleared when the path points are destroyed.
    inline static Registry<PathPointController> pathPoints;
    inline static std::vector<std::string> triggerLists;
    inline static Spawns usedEnemySpawns;

    DESCRIBE(PathPointController, (), activated, InitiateTriggerEvent)
};
