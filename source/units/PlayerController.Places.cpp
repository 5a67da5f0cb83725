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

/// Searches for a place in the direction of a target: 1 is right or up, -1 is left or down. Each of up to three steps
/// allows more directions, until `findPoint` finds a place. Returns null if no step finds one.
template <class Search>
BattlePoint* SearchInWideningDirections(int targetSideX, int targetSideZ, int maxSteps, Search findPoint) {
    // First the quarter in which the target is, then the whole left or right side, then everywhere. 0 allows both
    // directions.
    const int directions[][2] = {{targetSideX, targetSideZ}, {targetSideX, 0}, {0, 0}};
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
    CurBattlePoint(GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(),
                                                         /*requiredSideX=*/0, /*requiredSideZ=*/0,
                                                         /*alsoAllowedPoint=*/nullptr));
}

/// Returns a place from which the unit can attack the target, or null. This is a free place or the unit's present one.
///
/// First searches in the direction of the target. If there is no such place, searches the whole side on which the
/// target is, left or right, and then everywhere. `searchSteps` is the number of these searches: 1, 2 or 3.
BattlePoint* PlayerController::FindBattlePointAlgorithm(vec3 target, int searchSteps) const {
    const float moveRadius = SummonerController::MoveRangeRadius();  // units do not go further away from the summoner
    const auto findPlaceOnSide = [&](int requiredSideX, int requiredSideZ) {
        return GameController::GetNearestSuitableBattlePoint(object->Position(), moveRadius, target,
                                                             ActiveAttackRadius(), requiredSideX, requiredSideZ,
                                                             /*alsoAllowedPoint=*/life.battlePoint);
    };
    BattlePoint* place =
        SearchInWideningDirections(ViewDirection(target), ViewDirectionUp(target), searchSteps, findPlaceOnSide);

    // An obstacle can block the summoner's way. A place on her side of the obstacle is fine.
    const bool isBeyondObstacle = place && AtObstacleDirection(place->globalPos);
    if (!isBeyondObstacle) return place;

    // The unit should not go to a place beyond the obstacle. So look for the free place on the summoner's side that is
    // nearest to the target, even if the unit's attacks do not reach the target from there.
    BattlePoint* freePlace = GameController::GetNearestBattlePoint_CheckObstacle(
        target, /*maxObstacleDistance=*/UNLIMITED_RADIUS, /*maxSummonerDistance=*/moveRadius);
    if (!freePlace) return place;  // only the place beyond the obstacle is left

    // If the unit's present place is also on the summoner's side, and nearer to the target, the unit keeps it.
    GameController::Points choices{freePlace};
    const bool canKeepPlace = life.battlePoint && !AtObstacleDirection(life.battlePoint->globalPos);
    if (canKeepPlace) choices.push_back(life.battlePoint);
    return GameController::GetNearestBattlePoint(target, choices);
}

/// Returns the free place nearest to the unit in the direction of the target, or null. The place may be too far from
/// the target for the unit's attacks. `searchSteps` is 1 to search only in this direction, 2 to search the whole left
/// or right side, too, and 3 to search everywhere.
BattlePoint* PlayerController::FindBattlePointAlgorithm_v2(vec3 target, int searchSteps) const {
    return SearchInWideningDirections(
        ViewDirection(target), ViewDirectionUp(target), searchSteps, [&](int requiredSideX, int requiredSideZ) {
            return GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(),
                                                         requiredSideX, requiredSideZ, life.battlePoint);
        });
}

// ---- surrounding places

void PlayerController::ArrangeSurroundPoints() {
    ClearSurroundPoints();
    SurroundPoints(GameController::GetSurroundBattlePoints(life.battlePoint));
}

/// Gives up the places around the unit from which enemies can attack it. Places that a character has taken stay taken.
/// All others become free, even if an obstacle covers them.
void PlayerController::ClearSurroundPoints() {
    for (BattlePoint* place : life.surroundPoints) {
        const Object* occupier = place ? place->occupier.Get() : nullptr;
        if (!occupier) continue;  // the place is free already
        const bool isCharacter = occupier->tag == PLAYER_TAG || occupier->tag == ENEMY_TAG;
        if (!isCharacter) place->occupier = nullptr;
    }
    life.surroundPoints.clear();
}

/// Returns the nearest free place from which an enemy can attack this unit, or null.
BattlePoint* PlayerController::GetNearestSurroundPos(vec3 enemyPosition) const {
    const auto isFree = [](const BattlePoint& point) { return !point.occupier; };
    BattlePoint* placeNextToUnit = GetNearestPos(life.surroundPoints, enemyPosition, isFree);
    if (placeNextToUnit) return placeNextToUnit;
    if (life.surroundPoints.empty() || !life.battlePoint) return nullptr;

    // All places next to the unit are taken. The enemy can also stand two rows above or below the unit.
    constexpr float ROW_SPACING = GameController::bPDist_ver;
    for (const float offsetZ : {2 * ROW_SPACING, -2 * ROW_SPACING}) {
        BattlePoint* fartherPlace = GameController::GetBattlePoint(life.battlePoint->globalPos + vec3(0, 0, offsetZ));
        if (fartherPlace && isFree(*fartherPlace)) return fartherPlace;
    }
    return nullptr;
}

void PlayerController::AddSurroundPoint(BattlePoint* point) {
    if (point && !HasSurroundPoint(point)) life.surroundPoints.emplace_back(point);
}

/// Returns the free place next to an enemy from which this unit can fight it, or null.
BattlePoint* PlayerController::GetNearestEnemySurroundPoint(EnemyController* enemy) const {
    const auto& points = enemy->SurroundPoints();
    // The unit keeps its place if that is next to the enemy.
    if (life.battlePoint && life.battlePoint->occupier == object)
        for (BattlePoint* point : points)
            if (point == life.battlePoint) return point;
    return GetNearestPos(points, object->Position(), [](const BattlePoint& point) {
        // All places for fighters form one grid. The summoner's place is in the middle of the grid, at (0, 0, 0).
        const bool isSummonersPlace = point.localPos == vec3(0);
        return !point.occupier && !isSummonersPlace && SummonerController::InMoveRange(point.globalPos);
    });
}

/// Returns the places around the summoner and around all followers. Enemies stand there when they fight them.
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
