#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "records/EnemyClassType.h"
#include "units/SummonerController.h"

// Where an enemy stands, and where units stand around it.

namespace {
constexpr float KEEPS_IN_RANGE = 0.9f;  // share of the attack range, because the target may move
constexpr std::size_t FREE_ROUND_NOVAK = 6, ROW = 3;

bool IsInCircle(vec3 point, vec3 middle) {
    return AddMaths::IsWithin2dEllipse(point, middle, Const::ColRadius, Const::ColRadius, true);
}
}  // namespace

// ---- ranges

bool EnemyController::TargetInRadius(vec3 targetPos, float radius) const {
    const vec3 here = object->Position();
    return radius > 0 && !AddMaths::IsSurelyOutside(targetPos, here, radius) &&
           AddMaths::IsInRange(targetPos, here, radius);
}
bool EnemyController::IsAt(vec3 place) const { return IsInCircle(object->Position(), place); }
bool EnemyController::IsAt(const BattlePoint* place) const { return place && IsAt(place->globalPos); }
bool EnemyController::InRangeWithCurBattlePoint() const { return IsAt(life.battlePoint); }

// ---- the enemy's own place

void EnemyController::CurBattlePoint(BattlePoint* point) { life.battlePoint.Occupy(point, object); }
void EnemyController::TargetSurroundPos(BattlePoint* point) { life.targetSurroundPos.Occupy(point, object); }

/// Takes a place from which the enemy can shoot at its target.
void EnemyController::AssignCurBattlePoint() {
    if (!life.curTarget) return;
    CurBattlePoint(GameController::GetNearestSuitableBattlePoint(
        object->Position(), SummonerController::MoveRangeRadius(), life.curTarget->Position(),
        ActiveAttackRadius() * KEEPS_IN_RANGE, 0, 0, nullptr));
}

void EnemyController::GetTargetSurroundPos(PlayerController* unit) {
    if (!unit || blowsItselfUp) return;
    if (life.targetSurroundPos) {
        if (!unit->SurroundPoints().empty() && life.targetSurroundPos->occupier == object) return;
        TargetSurroundPos(nullptr);
    }
    BattlePoint* own = life.battlePoint;
    const bool isThere = own && own->occupier == object && unit->HasSurroundPoint(own);
    TargetSurroundPos(isThere ? own : unit->GetNearestSurroundPos(object->Position()));
    unit->WidenSurroundPoints(life.targetSurroundPos);
}

// ---- surrounding places

void EnemyController::ArrangeSurroundPoints(BattlePoint* currentBattlePoint) {
    ClearSurroundPoints();
    const bool isNovak = classType == ClassType::General_Novak;
    const auto points = isNovak ? GameController::GetSurroundBattlePoints_Novak(currentBattlePoint)
                                : GameController::GetSurroundBattlePoints_Hex(life.battlePoint, battlePointsHeight);
    life.surroundPoints.assign(points.begin(), points.end());

    if (!isNovak && battlePointsHeight < 2) return;
    // A large enemy covers the places between the first row and the last one. General Novak covers all except the first
    // FREE_ROUND_NOVAK places.
    const std::size_t free = isNovak ? FREE_ROUND_NOVAK : ROW, freeAtEnd = isNovak ? 0 : ROW;
    for (std::size_t i = free; i + freeAtEnd < points.size(); ++i)
        if (!points[i]->occupier) points[i]->occupier = object;
}

void EnemyController::ClearSurroundPoints() {
    for (BattlePoint* point : life.surroundPoints)
        if (point && point->occupier == object && point != life.battlePoint && point != life.targetSurroundPos)
            point->occupier = nullptr;
    life.surroundPoints.clear();
}

bool EnemyController::HaveSpaceToAttack() const {
    return std::ranges::any_of(life.surroundPoints, [](const Ref<BattlePoint>& point) {
        return point && !point->occupier && SummonerController::InMoveRange(point->globalPos);
    });
}
