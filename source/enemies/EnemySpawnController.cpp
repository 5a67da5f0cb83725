#include "enemies/EnemySpawnController.h"

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(EnemySpawnController);

namespace {
constexpr float WANDER_RADIUS = 20;
/// The distance from a point to its diagonal neighbours: to the side, and up or down. The points are as dense as battle
/// points, the places for fighters.
constexpr float STEP_X = GameController::bPDist_hor / 2, STEP_Z = GameController::bPDist_ver;
}  // namespace

/// Sets the group that wanders here, and creates the points around its position. Null removes all points.
void EnemySpawnController::CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn) {
    if (spawn == _curEnemySpawn) return;
    _curEnemySpawn = std::move(spawn);
    if (_curEnemySpawn)
        GenerateWanderPoints(WANDER_RADIUS);
    else
        wanderPoints.clear();
}

/// Creates a grid of points around the group's position, up to this distance.
void EnemySpawnController::GenerateWanderPoints(float radius) {
    wanderPoints.clear();
    const vec3 centre(0);
    CanAddToWanderPoints(centre);  // adds the point

    // The grid grows outwards: the diagonal neighbours of each ring of points form the next ring.
    std::vector<vec3> outerRing{centre};
    const int ringCount = Helper::round(radius / STEP_X);
    for (int ring = 1; ring <= ringCount; ++ring) {
        std::vector<vec3> nextRing;
        for (const vec3 point : outerRing)
            for (const float z : {STEP_Z, -STEP_Z})
                for (const float x : {-STEP_X, STEP_X}) {
                    const vec3 neighbour = point + vec3(x, 0, z);
                    const bool wasAdded = CanAddToWanderPoints(neighbour);
                    if (wasAdded) nextRing.push_back(neighbour);
                }
        outerRing = std::move(nextRing);
    }

    std::erase_if(wanderPoints, [radius, centre](const auto& point) {
        return !PlayerController::TargetIsInRange(point->localPos, centre, radius);
    });

    if (!_curEnemySpawn) return;
    for (const auto& point : wanderPoints) point->globalPos = _curEnemySpawn->assignedSpawnPos + point->localPos;
}

/// Adds a point to the grid. Returns false if there is already one at this position.
bool EnemySpawnController::CanAddToWanderPoints(vec3 localPos) {
    constexpr float POSITION_TOLERANCE = 1e-4f;  // rounding errors of the added steps
    for (const auto& point : wanderPoints)
        if (glm::distance(point->localPos, localPos) < POSITION_TOLERANCE) return false;
    wanderPoints.push_back(std::make_unique<BattlePoint>(localPos));
    return true;
}

/// Releases the caller's present point and occupies a random free one. Returns the position of the new point, or the
/// caller's own position if no point was free.
vec3 EnemySpawnController::GetRandomWanderPoint(Object* caller) {
    std::vector<BattlePoint*> freePoints;
    for (const auto& point : wanderPoints) {
        if (!point->occupier) freePoints.push_back(point.get());
        // The released point is not among `freePoints`, so that the caller goes to another one.
        if (point->occupier == caller) point->occupier = nullptr;
    }
    if (freePoints.empty()) return caller->Position();
    BattlePoint* chosenPoint = Chance::OneOf(freePoints);
    chosenPoint->occupier = caller;
    return chosenPoint->globalPos;
}

/// Not used yet. Returns the free point that is nearest to the group's leader, in the same quarter of the battlefield
/// as `callerPos`. Two lines through `facingPos`, one from left to right and one from top to bottom, divide the
/// battlefield into these quarters. Leaves out the point in the middle of the group's area. Returns null if no point is
/// left.
BattlePoint* EnemySpawnController::GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const {
    const auto quarterOf = [facingPos](vec3 position) {
        const int leftOrRight = Helper::ViewDirectionXZ(position, facingPos);     // -1 or 1
        const int aboveOrBelow = Helper::ViewDirectionXZUp(position, facingPos);  // -1 or 1
        return std::pair(leftOrRight, aboveOrBelow);
    };
    const auto callerQuarter = quarterOf(callerPos);
    const vec3 leaderPosition = object->Position();  // this component belongs to the group's leader

    BattlePoint* nearest = nullptr;
    float nearestDistance = std::numeric_limits<float>::infinity();
    for (const auto& point : wanderPoints) {
        const bool isInMiddle = point->localPos == vec3(0);
        if (point->occupier || isInMiddle || quarterOf(point->globalPos) != callerQuarter) continue;
        const float distance = glm::distance(point->globalPos, leaderPosition);
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearest = point.get();
    }
    return nearest;
}

std::vector<EnemySpawnController*> EnemySpawnController::FindAttachedControls(float radius) {
    std::vector<EnemySpawnController*> nearbyControllers;
    for (EnemySpawnController* other : enemySpawnConts.All())
        if (other != this && PlayerController::TargetIsInRange(other->object->Position(), object->Position(), radius))
            nearbyControllers.push_back(other);
    return nearbyControllers;
}
