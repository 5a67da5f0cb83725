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

/// An obstacle that blocks the summoner's path until it is broken. Both sides fight around it. Each side has its own
/// battle points, in two rows along the obstacle.
///
/// An obstacle is disabled until a record of the stage places it. When its trigger fires, it becomes the active
/// obstacle, at which the summoner stops. There is never more than one active obstacle.
class ObstacleController : public CachedTransformObject {
public:
    /// The rows of battle points. The front row is nearer to the obstacle.
    NESTED_ENUM(Row, Both, Front, Back)

    std::string assetName = "Default";  // the name by which a record chooses the obstacle
    int initialHealth = 100;
    float occupyRadius = 10;  // the summoner's battle points this near to one of the `surroundMarks` are blocked
    std::vector<Ref<Object>> surroundMarks;  // points along the obstacle that characters walk to or shoot at
    Ref<SliderController> healthBarSlider;
    vec3 pivotOffset{0};
    vec3 pivot() const { return object->Position() + pivotOffset; }

    /// Places an unused obstacle as the record says. Does nothing if there is none.
    static void Spawn(const ObstacleSpawn& record);
    /// Makes the obstacle that waits for this trigger the active one, unless there already is an active one.
    static void CheckTrigger(const std::string& triggerName);
    /// Null while the obstacle is not in use.
    const ObstacleSpawn* AssignedSpawn() const { return _assignedSpawn ? &*_assignedSpawn : nullptr; }
    /// Returns the obstacle of this name on the battlefield, or null.
    static ObstacleController* GetObstacle(const std::string& spawnName);
    /// Returns the obstacle under a touch, or null.
    static ObstacleController* FindAtTouch(vec3 touchPoint);
    /// Returns `position`, or a position on the player's side of an obstacle if `position` is just behind this obstacle
    /// or too close to it.
    static vec3 MoveInFrontOfObstacles(vec3 position);
    /// Sets the sorting order of all obstacles on the battlefield.
    static void AssignObstacleOrder(int order);

    /// Whether the obstacle can be attacked. True once it has blocked the summoner's battle points around it.
    bool IsActivated() const { return _isActivated; }
    /// Whether the obstacle can be attacked and is not broken yet. A broken obstacle stays visible for a moment.
    bool HasToBeBroken() const { return _isActivated && _health > 0; }
    /// Blocks the summoner's battle points around the obstacle. From now on the obstacle can be attacked.
    void OccupySummonerBattlePoints();
    int Health() const { return _health; }
    void Health(int health);
    void DecrementHealth(int amount);

    /// Whether the object is this obstacle or one of its marks.
    bool IsObstacle(const Object* candidate) const;
    /// Whether the player's units stand to the left of the obstacle, where x is smaller.
    bool PlayerIsSide1() const { return _playerSideIs1; }
    /// The points along the obstacle that characters walk to or shoot at.
    const std::vector<Ref<Object>>& SurroundMarks() const { return surroundMarks; }
    Object* NearestSurroundMark(vec3 callerPos) const;
    /// Returns the nearest free battle point for a unit of the player or for an enemy, or null. The caller must occupy
    /// it.
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, bool forPlayerUnit, Row row);
    /// Whether this is one of the obstacle's battle points for units of the player, or for enemies.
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
    std::vector<vec3> oriSurroundMarks;  // positions of the marks while the obstacle faces left
    std::vector<StandingPoint> battlePoints;
    std::vector<BattlePointHold> occupiedSummonerBattlePoints;
    int _health = 0;
    bool _isActivated = false, _playerSideIs1 = false;
    Flag isDestroyed;  // set while the obstacle breaks
    inline static Registry<ObstacleController> obstacles;
    DESCRIBE(ObstacleController, (CachedTransformObject), assetName, initialHealth, occupyRadius, surroundMarks,
             healthBarSlider, pivotOffset, _health, _isActivated)
};
