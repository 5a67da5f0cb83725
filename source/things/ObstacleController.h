#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/TriggerCounter.h"
#include "core/CachedTransformObject.h"
#include "records/StageSpawns.h"

class SliderController;

/// An obstacle on the summoner's path. She waits there until the obstacle is broken. The player's units fight on one
/// side of the obstacle, and enemies on the other side.
///
/// An obstacle begins to block the path when a certain trigger, a named event of the stage, fires. From then on it is
/// called the active obstacle. There is never more than one active obstacle.
class ObstacleController : public CachedTransformObject {
public:
    /// The rows in which characters stand on each side of the obstacle to fight. The front row is nearer to the
    /// obstacle.
    NESTED_ENUM(Row, Both, Front, Back)

    std::string assetName = "Default";  // the name by which the stage's data choose the obstacle
    int initialHealth = 100;
    /// No unit can stand at a place around the summoner that is within this distance of the obstacle (in world units).
    float occupyRadius = 10;
    std::vector<Ref<Object>> surroundMarks;  // points along the obstacle that characters walk to or shoot at
    Ref<SliderController> healthBarSlider;
    vec3 pivotOffset{0};
    vec3 pivot() const { return object->Position() + pivotOffset; }

    /// Places an obstacle on the battlefield. `record` describes the obstacle and its position. Does nothing if all
    /// obstacles of this kind are in use.
    static void Spawn(const ObstacleSpawn& record);
    /// Called when a trigger, a named event of the stage, has fired. If an obstacle waits for this trigger, the
    /// obstacle now blocks the summoner's way. Does nothing if another obstacle already blocks her way.
    static void CheckTrigger(const std::string& triggerName);
    /// Returns the part of the stage's data that describes this obstacle, or null while the obstacle is not in use.
    const ObstacleSpawn* AssignedSpawn() const { return _assignedSpawn ? &*_assignedSpawn : nullptr; }
    /// Returns the obstacle of this name on the battlefield, or null.
    static ObstacleController* GetObstacle(const std::string& spawnName);
    /// Returns the obstacle under a touch, or null.
    static ObstacleController* FindAtTouch(vec3 touchPoint);
    /// Corrects the position at which a unit wants to stand. If `position` is inside an obstacle or too close to it,
    /// returns a position in front of the obstacle, on the player's side. Otherwise returns `position` unchanged.
    static vec3 MoveInFrontOfObstacles(vec3 position);
    /// Sets the sorting order of all obstacles on the battlefield.
    static void AssignObstacleOrder(int order);

    /// Whether the obstacle can be attacked. It cannot be attacked before the summoner has reached it.
    bool IsActivated() const { return _isActivated; }
    /// Whether the obstacle can be attacked and is not broken yet. A broken obstacle stays visible for a moment.
    bool HasToBeBroken() const { return _isActivated && _health > 0; }
    /// Called when the summoner has reached the obstacle. Blocks the battle points (places for fighters) that are too
    /// near to the obstacle, and lets characters attack it. If no battle point is near, the obstacle still cannot be
    /// attacked.
    void OccupySummonerBattlePoints();
    int Health() const { return _health; }
    void Health(int health);
    void DecrementHealth(int amount);

    /// Whether `candidate` is this obstacle or one of its `surroundMarks`, the points that characters attack.
    bool IsObstacle(const Object* candidate) const;
    /// Whether the player's units fight on side 1, which is the left side of the obstacle.
    bool PlayerIsSide1() const { return _playerSideIs1; }
    /// The points along the obstacle that characters walk to or shoot at.
    const std::vector<Ref<Object>>& SurroundMarks() const { return surroundMarks; }
    Object* NearestSurroundMark(vec3 callerPos) const;
    /// Returns the nearest free place where a character can stand to fight at the obstacle, or null. `forPlayerUnit` is
    /// true for a unit of the player, and false for an enemy. With Row::Both, returns a place in the back row only if
    /// the front row is full.
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, bool forPlayerUnit, Row row);
    /// Whether `point` is one of the places where the player's units stand to fight at this obstacle. If
    /// `forPlayerUnit` is false, checks the places of the enemies instead.
    bool HasSuchBattlePoint(const BattlePoint* point, bool forPlayerUnit) const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct StandingPoint {
        std::unique_ptr<BattlePoint> point;
        bool isLeftSide, isBackRow;
    };
    void AssignedSpawn(const ObstacleSpawn& record);
    void GenerateBattlePoints();
    void CheckTriggerSets(TriggerSet::Type type, int damage);
    Sequence PlayBreaking();

    std::optional<ObstacleSpawn> _assignedSpawn;
    TriggerCounter obstacleTriggerSets;
    /// The original positions of the `surroundMarks`, relative to the obstacle. They are for an obstacle that faces
    /// left. If the obstacle faces right, the marks are mirrored.
    std::vector<vec3> oriSurroundMarks;
    std::vector<StandingPoint> battlePoints;
    std::vector<BattlePointHold> occupiedSummonerBattlePoints;
    int _health = 0;
    bool _isActivated = false, _playerSideIs1 = false;
    Flag isDestroyed;  // true while the obstacle is breaking
    inline static Registry<ObstacleController> obstacles;
    DESCRIBE(ObstacleController, (CachedTransformObject), assetName, initialHealth, occupyRadius, surroundMarks,
             healthBarSlider, pivotOffset, _health, _isActivated)
};
