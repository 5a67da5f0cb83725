#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "records/EnemyClassType.h"
#include "units/SummonerController.h"

// The battle points of an enemy: its own one, and those around it where units stand.

namespace {
constexpr float USED_ATTACK_RANGE_SHARE = 0.9f;  // not the whole range, because the target may move
constexpr std::size_t FREE_POINTS_AROUND_NOVAK = 6, POINTS_PER_ROW = 3;

bool IsAtPosition(vec3 point, vec3 target) {
    return AddMaths::IsWithin2dEllipse(point, target, Const::ColRadius, Const::ColRadius, /*isOnGround=*/true);
}
}  // namespace

// ---- ranges

bool EnemyController::TargetInRadius(vec3 targetPos, float radius) const {
    const vec3 here = object->Position();
    return radius > 0 && !AddMaths::IsSurelyOutside(targetPos, here, radius) &&
           AddMaths::IsInRange(targetPos, here, radius);
}
bool EnemyController::IsAt(vec3 point) const { return IsAtPosition(object->Position(), point); }
bool EnemyController::IsAt(const BattlePoint* point) const { return point && IsAt(point->globalPos); }
bool EnemyController::InRangeWithCurBattlePoint() const { return IsAt(life.battlePoint); }

// ---- the enemy's own battle point

void EnemyController::CurBattlePoint(BattlePoint* battlePoint) { life.battlePoint.Occupy(battlePoint, object); }
void EnemyController::TargetSurroundPos(BattlePoint* battlePoint) {
    life.targetSurroundPos.Occupy(battlePoint, object);
}

/// Reserves the nearest free battle point from which the enemy can shoot at its target.
void EnemyController::AssignCurBattlePoint() {
    if (!life.curTarget) return;
    CurBattlePoint(GameController::GetNearestSuitableBattlePoint(
        object->Position(), SummonerController::MoveRangeRadius(), life.curTarget->Position(),
        ActiveAttackRadius() * USED_ATTACK_RANGE_SHARE, 0, 0, /*alsoAllowedPoint=*/nullptr));
}

/// Reserves a free battle point next to the unit, unless the enemy already has one.
void EnemyController::GetTargetSurroundPos(PlayerController* unit) {
    if (!unit || blowsItselfUp) return;
    if (life.targetSurroundPos) {
        if (!unit->SurroundPoints().empty() && life.targetSurroundPos->occupier == object) return;
        TargetSurroundPos(nullptr);
    }
    BattlePoint* ownPoint = life.battlePoint;
    const bool isOwnPointAtTarget = ownPoint && ownPoint->occupier == object && unit->HasSurroundPoint(ownPoint);
    TargetSurroundPos(isOwnPointAtTarget ? ownPoint : unit->GetNearestSurroundPos(object->Position()));
    unit->AddSurroundPoint(life.targetSurroundPos);
}

// ---- battle points around the enemy

/// Chooses the battle points around the enemy, where units stand when they attack it. A large enemy occupies some of
/// them itself.
void EnemyController::ArrangeSurroundPoints(BattlePoint* currentBattlePoint) {
    ClearSurroundPoints();
    const bool isNovak = classType == ClassType::General_Novak;
    const auto points = isNovak ? GameController::GetSurroundBattlePoints_Novak(currentBattlePoint)
                                : GameController::GetSurroundBattlePoints_Hex(life.battlePoint, battlePointsHeight);
    life.surroundPoints.assign(points.begin(), points.end());

    if (!isNovak && battlePointsHeight < 2) return;
    // A large enemy covers the points between the first row and the last one. General Novak covers all except the first
    // six.
    const std::size_t firstCovered = isNovak ? FREE_POINTS_AROUND_NOVAK : POINTS_PER_ROW,
                      uncoveredAtEnd = isNovak ? 0 : POINTS_PER_ROW;
    for (std::size_t i = firstCovered; i + uncoveredAtEnd < points.size(); ++i)
        if (!points[i]->occupier) points[i]->occupier = object;
}

/// Releases the battle points around the enemy, but not the ones on which it stands or to which it walks.
void EnemyController::ClearSurroundPoints() {
    for (BattlePoint* point : life.surroundPoints)
        if (point && point->occupier == object && point != life.battlePoint && point != life.targetSurroundPos)
            point->occupier = nullptr;
    life.surroundPoints.clear();
}

/// Whether another unit can find a free battle point next to the enemy.
bool EnemyController::HaveSpaceToAttack() const {
    return std::ranges::any_of(life.surroundPoints, [](const Ref<BattlePoint>& point) {
        return point && !point->occupier && SummonerController::InMoveRange(point->globalPos);
    });
}
