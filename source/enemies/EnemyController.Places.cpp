#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "records/EnemyClassType.h"
#include "units/SummonerController.h"

// The battle points of an enemy, and those around it where units stand. An enemy can hold two points. On its way to a
// melee attack, it reserves `targetSurroundPos` next to its target. When the target is in range, this point also
// becomes its own one, `ownBattlePoint`. To shoot, the enemy chooses an own point from which its shots reach the
// target.

namespace {
constexpr float USED_ATTACK_RANGE_SHARE = 0.9f;
/// Numbers of battle points around an enemy that its body does not cover. General Novak is a boss with a special shape.
constexpr int POINTS_IN_FRONT_OF_ENEMY = 3, POINTS_BEHIND_ENEMY = 3, FREE_POINTS_AROUND_NOVAK = 6;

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
bool EnemyController::InRangeWithCurBattlePoint() const { return IsAt(life.ownBattlePoint); }

// ---- the enemy's own battle point

/// Sets the battle point on which the enemy stands or will stand. Null releases the present one.
void EnemyController::CurBattlePoint(BattlePoint* battlePoint) { life.ownBattlePoint.Occupy(battlePoint, object); }
/// Sets the battle point next to the target that the enemy reserves for the fight. Null releases the present one.
void EnemyController::TargetSurroundPos(BattlePoint* battlePoint) {
    life.targetSurroundPos.Occupy(battlePoint, object);
}

/// Reserves the nearest free battle point from which the enemy can shoot at its target. The point is near the summoner,
/// because units cannot attack enemies that are further away.
void EnemyController::AssignCurBattlePoint() {
    if (!life.curTarget) return;
    const float maxTargetDistance = ActiveAttackRadius() * USED_ATTACK_RANGE_SHARE;  // the target may still move a bit
    BattlePoint* shootingPoint = GameController::GetNearestSuitableBattlePoint(
        object->Position(), SummonerController::MoveRangeRadius(), life.curTarget->Position(), maxTargetDistance,
        /*requiredSideX=*/0, /*requiredSideZ=*/0, /*alsoAllowedPoint=*/nullptr);  // 0: on any side of the enemy
    CurBattlePoint(shootingPoint);
}

/// Reserves a battle point (a place for a fighter) next to the unit, from which the enemy will attack the unit. While
/// the unit walks, there are no such points. The enemy then reserves none, and gives up the one that it had.
void EnemyController::GetTargetSurroundPos(PlayerController* unit) {
    if (!unit || blowsItselfUp) return;  // an enemy that blows itself up needs no place to fight
    const BattlePoint* reservedPoint = life.targetSurroundPos;
    const bool hasReservedPoint = reservedPoint && reservedPoint->occupier == object;
    const bool hasUnitPoints = !unit->SurroundPoints().empty();
    if (hasReservedPoint && hasUnitPoints) return;

    // If the enemy already stands next to the unit, it stays there. Otherwise it takes the nearest free point.
    TargetSurroundPos(nullptr);  // releases the old point
    BattlePoint* ownPoint = life.ownBattlePoint;
    const bool standsNextToUnit = ownPoint && ownPoint->occupier == object && unit->HasSurroundPoint(ownPoint);
    BattlePoint* newPoint = standsNextToUnit ? ownPoint : unit->GetNearestSurroundPos(object->Position());
    TargetSurroundPos(newPoint);  // null if there is no free point

    // In a crowd, the new point can be further away than the points around the unit. From now on, it is one of them.
    unit->AddSurroundPoint(life.targetSurroundPos);  // ignores null
}

// ---- battle points around the enemy

/// Chooses the battle points around the enemy, the places where units stand when they attack it. If the enemy is large,
/// its body covers some of these points. The enemy occupies them, so that no unit stands there.
void EnemyController::ArrangeSurroundPoints(BattlePoint* currentBattlePoint) {
    ClearSurroundPoints();
    const bool isNovak = classType == ClassType::General_Novak;  // a boss with a special shape
    const BattlePoint* pointUnderEnemy = isNovak ? currentBattlePoint : life.ownBattlePoint;
    const auto points = isNovak ? GameController::GetSurroundBattlePoints_Novak(pointUnderEnemy)
                                : GameController::GetSurroundBattlePoints_Hex(pointUnderEnemy, battlePointsHeight);
    life.surroundPoints.assign(points.begin(), points.end());

    const bool isLarge = isNovak || battlePointsHeight > 1;
    if (!isLarge) return;

    // Novak has 12 points: 6 free ones, then 6 that his body covers. An enemy with a height of 2 has 9 points: 3 in
    // front of it, then 3 that its body covers, then 3 behind it. Taller enemies have more covered points.
    const int pointCount = static_cast<int>(points.size());
    const int coveredBegin = isNovak ? FREE_POINTS_AROUND_NOVAK : POINTS_IN_FRONT_OF_ENEMY;
    const int coveredEnd = isNovak ? pointCount : pointCount - POINTS_BEHIND_ENEMY;
    for (int i = coveredBegin; i < coveredEnd; ++i)
        if (!points[i]->occupier) points[i]->occupier = object;
}

/// Forgets the battle points around the enemy, and releases those that its body has covered. The enemy keeps the point
/// on which it stands and the one that it has reserved next to its target.
void EnemyController::ClearSurroundPoints() {
    for (BattlePoint* point : life.surroundPoints) {
        const bool isStillNeeded = point == life.ownBattlePoint || point == life.targetSurroundPos;
        if (point && point->occupier == object && !isStillNeeded) point->occupier = nullptr;
    }
    life.surroundPoints.clear();
}

/// Whether there is a free battle point around the enemy from which one more unit can attack it.
bool EnemyController::HaveSpaceToAttack() const {
    return std::ranges::any_of(life.surroundPoints, [](const Ref<BattlePoint>& point) {
        return point && !point->occupier && SummonerController::InMoveRange(point->globalPos);
    });
}
