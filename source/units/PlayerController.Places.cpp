#include "units/PlayerController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

namespace {
/// Returns the nearest place that passes the condition, or null. Of equally near places it returns the first.
template <class Points, class Condition>
BattlePoint* GetNearestPos(const Points& points, vec3 position, Condition isSuitable) {
    return Helper::WithLowest<BattlePoint>(
        points, [position](const BattlePoint* point) { return AddMaths::GroundDistance(point->globalPos, position); },
        [isSuitable](const BattlePoint* point) { return point && isSuitable(*point); });
}

/// Searches in up to three steps, until `findPoint` returns a place: in the direction of the target (`right` and `up`
/// are -1, 0 or 1), then on its side, then everywhere. Returns null if no step finds one.
template <class Search>
BattlePoint* SearchInWideningDirections(int right, int up, int maxSteps, Search findPoint) {
    const int directions[][2] = {{right, up}, {right, 0}, {0, 0}};
    for (int i = 0; i < maxSteps && i < 3; ++i)
        if (BattlePoint* point = findPoint(directions[i][0], directions[i][1])) return point;
    return nullptr;
}
}  // namespace

// ---- the unit's place

vec3 PlayerController::FormationPosition() const {
    return ObstacleController::MoveInFrontOfObstacles(life.summonSlot->transform->Position());
}

void PlayerController::CurBattlePoint(BattlePoint* point) {
    if (point && life.battlePoint != point) life.ghostMovePoint = point->globalPos;
    life.battlePoint.Occupy(point, object);
}

void PlayerController::SetCurrentBattlePoint() {
    CurBattlePoint(GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(), 0,
                                                         0, /*alsoAllowedPoint=*/nullptr));
}

/// Returns a free place from which the unit can reach the target, or null.
BattlePoint* PlayerController::FindBattlePointAlgorithm(vec3 target, int searchSteps) const {
    const float moveRadius = SummonerController::MoveRangeRadius();
    BattlePoint* battlePoint =
        SearchInWideningDirections(ViewDirection(target), ViewDirectionUp(target), searchSteps, [&](int right, int up) {
            return GameController::GetNearestSuitableBattlePoint(object->Position(), moveRadius, target,
                                                                 ActiveAttackRadius(), right, up, life.battlePoint);
        });
    if (!battlePoint || !AtObstacleDirection(battlePoint->globalPos)) return battlePoint;
    // The place is beyond the obstacle. Choose one in front of it: from there the unit shoots over the obstacle, or
    // waits for the enemies.
    GameController::Points pointsInFront{
        GameController::GetNearestBattlePoint_CheckObstacle(target, UNLIMITED_RADIUS, moveRadius)};
    if (!pointsInFront.front()) return battlePoint;
    if (life.battlePoint && !AtObstacleDirection(life.battlePoint->globalPos))
        pointsInFront.push_back(life.battlePoint);
    return GameController::GetNearestBattlePoint(target, pointsInFront);
}

/// Returns a free place in the direction of the target, or null. The unit may not reach the target from there.
BattlePoint* PlayerController::FindBattlePointAlgorithm_v2(vec3 target, int searchSteps) const {
    return SearchInWideningDirections(
        ViewDirection(target), ViewDirectionUp(target), searchSteps, [&](int right, int up) {
            return GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(),
                                                         right, up, life.battlePoint);
        });
}

// ---- surrounding places

void PlayerController::ArrangeSurroundPoints() {
    ClearSurroundPoints();
    SurroundPoints(GameController::GetSurroundBattlePoints(life.battlePoint));
}

/// Gives up the places around the unit from which enemies can attack it.
void PlayerController::ClearSurroundPoints() {
    // Characters release their places themselves.
    for (BattlePoint* point : life.surroundPoints)
        if (point && point->occupier && point->occupier->tag != PLAYER_TAG && point->occupier->tag != ENEMY_TAG)
            point->occupier = nullptr;
    life.surroundPoints.clear();
}

/// Returns the nearest free place for an enemy that wants to fight this unit, or null.
BattlePoint* PlayerController::GetNearestSurroundPos(vec3 enemyPosition) const {
    const auto isFree = [](const BattlePoint& point) { return !point.occupier; };
    BattlePoint* nearestPoint = GetNearestPos(life.surroundPoints, enemyPosition, isFree);
    if (nearestPoint || !life.battlePoint || life.surroundPoints.empty()) return nearestPoint;
    // In a crowd these places are taken by neighbours. An enemy can also attack from a place straight above or below.
    for (const float offsetZ : {2 * GameController::bPDist_ver, -2 * GameController::bPDist_ver}) {
        BattlePoint* fartherPoint = GameController::GetBattlePoint(life.battlePoint->globalPos + vec3(0, 0, offsetZ));
        if (fartherPoint && isFree(*fartherPoint)) return fartherPoint;
    }
    return nullptr;
}

void PlayerController::AddSurroundPoint(BattlePoint* point) {
    if (point && !HasSurroundPoint(point)) life.surroundPoints.emplace_back(point);
}

/// Returns the free place next to an enemy from which this unit can fight it, or null.
BattlePoint* PlayerController::GetNearestEnemySurroundPoint(EnemyController* enemy) const {
    const auto& points = enemy->SurroundPoints();
    if (life.battlePoint && life.battlePoint->occupier == object)
        for (BattlePoint* point : points)
            if (point == life.battlePoint) return point;
    return GetNearestPos(points, object->Position(), [](const BattlePoint& point) {
        const bool isSummonersPlace = point.localPos == vec3(0);
        return !point.occupier && !isSummonersPlace && SummonerController::InMoveRange(point.globalPos);
    });
}

/// Returns the surrounding places of the summoner and of all followers.
PlayerController::Points PlayerController::AllSurroundPoints() {
    Points all;
    const auto addPointsOf = [&all](const PlayerController* unit) {
        for (BattlePoint* point : unit->life.surroundPoints)
            if (point) all.push_back(point);
    };
    if (SummonerController::summoner) addPointsOf(SummonerController::summoner);
    for (const PlayerController* follower : enabledFollowers.All()) addPointsOf(follower);
    return all;
}
