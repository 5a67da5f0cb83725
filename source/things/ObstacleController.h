#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/TriggerTally.h"
#include "core/CachedTransformObject.h"
#include "records/StageSpawns.h"

class SliderController;

/// An obstacle that blocks the summoner's path until it is broken. Both sides fight around it, and each side has its
/// own places: two rows along the obstacle's marks. It is disabled until a record of the stage uses it. When its
/// trigger fires, it becomes the obstacle that the summoner stops at. There is never more than one of those.
class ObstacleController : public CachedTransformObject {
public:
    /// The rows of places. Front is nearer to the obstacle.
    NESTED_ENUM(Row, Both, Front, Back)

    std::string assetName = "Default";  // the name by which a record finds it
    int initialHealth = 100;
    float occupyRadius = 10;  // places of the summoner's fight this near to a mark cannot be used
    std::vector<Ref<Object>> surroundMarks;
    Ref<SliderController> healthBarSlider;
    vec3 pivotOffset{0};
    vec3 pivot() const { return object->Position() + pivotOffset; }

    static void Spawn(const ObstacleSpawn& record);
    static void CheckTrigger(const std::string& triggerName);
    /// Null while the obstacle is not in use.
    const ObstacleSpawn* AssignedSpawn() const { return _assignedSpawn ? &*_assignedSpawn : nullptr; }
    /// Returns the obstacle of this name on the battlefield, or null.
    static ObstacleController* GetObstacle(const std::string& spawnName);
    /// Returns the obstacle under a touch, or null.
    static ObstacleController* FindAtTouch(vec3 touchPoint);
    /// Returns a position that is not blocked: `position` itself, or a position in front of the obstacle if `position`
    /// lies behind it or too close to it.
    static vec3 MoveInFrontOfObstacles(vec3 position);
    /// Sets the sorting order of all obstacles on the battlefield.
    static void AssignObstacleOrder(int order);

    /// Whether the obstacle can be fought. This begins when it has blocked the places of the summoner's fight around
    /// it.
    bool IsActivated() const { return _isActivated; }
    /// Whether the obstacle can be fought and is not broken. A broken obstacle is still there for a moment.
    bool HasToBeBroken() const { return _isActivated && _health > 0; }
    void OccupySummonerBattlePoints();
    int Health() const { return _health; }
    void Health(int health);
    void DecrementHealth(int amount);

    /// Whether the object is this obstacle or one of its marks.
    bool IsObstacle(const Object* candidate) const;
    /// Whether the player's units stand on the side with the smaller x.
    bool PlayerIsSide1() const { return _playerSideIs1; }
    /// The objects that characters walk to or shoot at.
    const std::vector<Ref<Object>>& SurroundMarks() const { return surroundMarks; }
    Object* NearestSurroundMark(vec3 callerPos) const;
    /// Returns the nearest free place, or null. The caller has to occupy it.
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, bool forPlayerUnit, Row row);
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
