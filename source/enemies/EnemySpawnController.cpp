#include "enemies/EnemySpawnController.h"

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "records/EnemySpawn.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(EnemySpawnController);

namespace {
constexpr float WANDER_RADIUS = 20;
constexpr float STEP_X = GameController::bPDist_hor / 2, STEP_Z = GameController::bPDist_ver;
}  // namespace

void EnemySpawnController::CurEnemySpawn(std::shared_ptr<EnemySpawn> spawn) {
    if (spawn == _curEnemySpawn) return;
    _curEnemySpawn = std::move(spawn);
    if (_curEnemySpawn)
        GenerateWanderPoints(WANDER_RADIUS);
    else
        wanderPoints.clear();
}

/// Creates the points of the grid from the centre outwards. The neighbours of a point lie diagonally around it.
void EnemySpawnController::GenerateWanderPoints(float radius) {
    wanderPoints.clear();
    CanAddToWanderPoints(vec3(0));  // adds the centre
    std::vector<vec3> outerRing{vec3(0)};
    for (int ring = Helper::round(radius / STEP_X); ring > 0; --ring) {
        std::vector<vec3> nextRing;
        for (const vec3 point : outerRing)
            for (const float z : {STEP_Z, -STEP_Z})
                for (const float x : {-STEP_X, STEP_X})
                    // Adds the neighbour, unless it exists already.
                    if (const vec3 neighbour = point + vec3(x, 0, z); CanAddToWanderPoints(neighbour))
                        nextRing.push_back(neighbour);
        outerRing = std::move(nextRing);
    }
    std::erase_if(wanderPoints, [radius](const auto& point) {
        return !PlayerController::TargetIsInRange(point->localPos, vec3(0), radius);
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

/// Returns a random free point and occupies it for the caller. Returns the caller's position if no point is free.
vec3 EnemySpawnController::GetRandomWanderPoint(Object* caller) {
    std::vector<BattlePoint*> freePoints;
    for (const auto& point : wanderPoints) {
        if (!point->occupier) freePoints.push_back(point.get());
        if (point->occupier == caller) point->occupier = nullptr;  // free for the others, but not for the caller
    }
    if (freePoints.empty()) return caller->Position();
    BattlePoint* chosenPoint = Chance::OneOf(freePoints);
    chosenPoint->occupier = caller;
    return chosenPoint->globalPos;
}

/// Returns the free point nearest to the captain, or null. From this point, `facingPos` lies in the same direction as
/// from `callerPos`.
BattlePoint* EnemySpawnController::GetNearestWanderPoint(vec3 callerPos, vec3 facingPos) const {
    const auto directionToFacingPos = [facingPos](vec3 from) {
        return std::pair(Helper::ViewDirectionXZ(from, facingPos), Helper::ViewDirectionXZUp(from, facingPos));
    };
    BattlePoint* nearest = nullptr;
    float nearestDistance = std::numeric_limits<float>::infinity();
    for (const auto& point : wanderPoints) {
        const float distance = glm::distance(point->globalPos, object->Position());
        if (point->occupier || point->localPos == vec3(0) ||
            directionToFacingPos(point->globalPos) != directionToFacingPos(callerPos))
            continue;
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
