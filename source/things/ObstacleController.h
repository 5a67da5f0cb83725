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

/// What bars the summoner's path until it is broken. Both sides fight round it: each has its own places, two rows along
/// its marks. It waits disabled until a record of the stage takes it; its trigger makes it the one that the summoner
/// stops at, and there is never more than one of those.
class ObstacleController : public CachedTransformObject {
public:
    /// How near to it one stands.
    NESTED_ENUM(Row, Both, Front, Back)

    std::string assetName = "Default";  // by which a record finds it
    int initialHealth = 100;
    float occupyRadius = 10;  // round each mark; there the summoner's battle has no places
    std::vector<Ref<Object>> surroundMarks;
    Ref<SliderController> healthBarSlider;
    vec3 pivotOffset{0};
    vec3 pivot() const { return object->Position() + pivotOffset; }

    static void Spawn(const ObstacleSpawn& record);
    static void CheckTrigger(const std::string& triggerName);
    /// None while it waits.
    const ObstacleSpawn* AssignedSpawn() const { return _assignedSpawn ? &*_assignedSpawn : nullptr; }
    /// On the field, or none.
    static ObstacleController* GetObstacle(const std::string& spawnName);
    /// The one that a finger lies on, or none.
    static ObstacleController* Under(vec3 finger);
    /// Where somebody stands who has his place there: if it lies behind an obstacle, in front of it.
    static vec3 InFront(vec3 place);
    /// Of all that are on the field.
    static void AssignObstacleOrder(int order);

    /// It has taken its places from the summoner's battle, so it can be fought.
    bool IsActivated() const { return _isActivated; }
    /// And it does not lie broken already, as it does for a moment.
    bool HasToBeBroken() const { return _isActivated && _health > 0; }
    void OccupySummonerBattlePoints();
    int Health() const { return _health; }
    void Health(int health);
    void DecrementHealth(int amount);

    /// Itself, or one of its marks.
    bool IsObstacle(const Object* it) const;
    /// The player's side is that of the smaller x.
    bool PlayerIsSide1() const { return _playerSideIs1; }
    /// What one walks to, or shoots at.
    const std::vector<Ref<Object>>& SurroundMarks() const { return surroundMarks; }
    Object* NearestSurroundMark(vec3 callerPos) const;
    /// A free one, or none. Whoever takes it occupies it himself.
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, bool isPlayerUnit, Row row);
    bool HasSuchBattlePoint(const BattlePoint* point, bool isPlayerUnit) const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Place {
        std::unique_ptr<BattlePoint> point;
        bool isSide1, isBack;
    };
    void AssignedSpawn(const ObstacleSpawn& record);
    void GenerateBattlePoints();
    void CheckTriggerSets(TriggerSet::Type type, int damage);
    Sequence Break();

    std::optional<ObstacleSpawn> _assignedSpawn;
    TriggerTally obstacleTriggerSets;
    std::vector<vec3> oriSurroundMarks;  // as if it faced left
    std::vector<Place> battlePoints;
    std::vector<PlaceHold> occupiedSummonerBattlePoints;
    int _health = 0;
    bool _isActivated = false, _playerSideIs1 = false;
    Flag isDestroyed;  // it breaks
    inline static Registry<ObstacleController> obstacles;
    DESCRIBE(ObstacleController, (CachedTransformObject), assetName, initialHealth, occupyRadius, surroundMarks,
             healthBarSlider, pivotOffset, _health, _isActivated)
};
