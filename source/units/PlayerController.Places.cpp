#include "units/PlayerController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

namespace {
/// Returns the nearest place that passes the condition, or null. Of equally near places it returns the first.
template <class Places, class Condition>
BattlePoint* GetNearestPos(const Places& points, vec3 start, Condition passes) {
    return Helper::WithLowest<BattlePoint>(
        points, [start](const BattlePoint* point) { return AddMaths::GroundDistance(point->globalPos, start); },
        [passes](const BattlePoint* point) { return point && passes(*point); });
}

/// Searches in the direction of the target first, then on its side, then everywhere.
template <class Search>
BattlePoint* SearchWider(int right, int up, int maxSearch, Search search) {
    const int directions[][2] = {{right, up}, {right, 0}, {0, 0}};
    for (int i = 0; i < maxSearch && i < 3; ++i)
        if (BattlePoint* found = search(directions[i][0], directions[i][1])) return found;
    return nullptr;
}
}  // namespace

// ---- the unit's place

vec3 PlayerController::PlaceInFormation() const {
    return ObstacleController::MoveInFrontOfObstacles(life.summonSlot->transform->Position());
}

void PlayerController::CurBattlePoint(BattlePoint* point) {
    if (point && life.battlePoint != point) life.ghostMovePoint = point->globalPos;
    life.battlePoint.Occupy(point, object);
}

void PlayerController::SetCurrentBattlePoint() {
    CurBattlePoint(GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(), 0,
                                                         0, nullptr));
}

BattlePoint* PlayerController::FindBattlePointAlgorithm(vec3 target, int maxSearch) const {
    const float reach = SummonerController::MoveRangeRadius();
    BattlePoint* place = SearchWider(ViewDirection(target), ViewDirectionUp(target), maxSearch, [&](int right, int up) {
        return GameController::GetNearestSuitableBattlePoint(object->Position(), reach, target, ActiveAttackRadius(),
                                                             right, up, life.battlePoint);
    });
    if (!place || !AtObstacleDirection(place->globalPos)) return place;
    // The place is beyond the obstacle. Choose one in front of it: from there the unit shoots over the obstacle, or
    // waits for the enemies.
    GameController::Points before{GameController::GetNearestBattlePoint_CheckObstacle(target, ANYWHERE, reach)};
    if (!before.front()) return place;
    if (life.battlePoint && !AtObstacleDirection(life.battlePoint->globalPos)) before.push_back(life.battlePoint);
    return GameController::GetNearestBattlePoint(target, before);
}

BattlePoint* PlayerController::FindBattlePointAlgorithm_v2(vec3 target, int maxSearch) const {
    return SearchWider(ViewDirection(target), ViewDirectionUp(target), maxSearch, [&](int right, int up) {
        return GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius(), right,
                                                     up, life.battlePoint);
    });
}

// ---- surrounding places

void PlayerController::ArrangeSurroundPoints() {
    ClearSurroundPoints();
    SurroundPoints(GameController::GetSurroundBattlePoints(life.battlePoint));
}

void PlayerController::ClearSurroundPoints() {
    // Characters release their places themselves.
    for (BattlePoint* point : life.surroundPoints)
        if (point && point->occupier && point->occupier->tag != PLAYER_TAG && point->occupier->tag != ENEMY_TAG)
            point->occupier = nullptr;
    life.surroundPoints.clear();
}

BattlePoint* PlayerController::GetNearestSurroundPos(vec3 acquirerPos) const {
    const auto isFree = [](const BattlePoint& point) { return !point.occupier; };
    BattlePoint* place = GetNearestPos(life.surroundPoints, acquirerPos, isFree);
    if (place || !life.battlePoint || life.surroundPoints.empty()) return place;
    // In a crowd these places are taken by neighbours. An enemy can also attack from a place straight above or below.
    for (const float way : {2 * GameController::bPDist_ver, -2 * GameController::bPDist_ver}) {
        BattlePoint* further = GameController::GetBattlePoint(life.battlePoint->globalPos + vec3(0, 0, way));
        if (further && isFree(*further)) return further;
    }
    return nullptr;
}

void PlayerController::WidenSurroundPoints(BattlePoint* taken) {
    if (taken && !HasSurroundPoint(taken)) life.surroundPoints.emplace_back(taken);
}

BattlePoint* PlayerController::GetNearestEnemySurroundPoint(EnemyController* enemy) const {
    const auto& points = enemy->SurroundPoints();
    if (life.battlePoint && life.battlePoint->occupier == object)
        for (BattlePoint* point : points)
            if (point == life.battlePoint) return point;
    return GetNearestPos(points, object->Position(), [](const BattlePoint& point) {
        return !point.occupier && point.localPos != vec3(0) && SummonerController::InMoveRange(point.globalPos);
    });
}

PlayerController::Points PlayerController::AllSurroundPoints() {
    Points all;
    const auto add = [&all](const PlayerController* unit) {
        for (BattlePoint* point : unit->life.surroundPoints)
            if (point) all.push_back(point);
    };
    if (SummonerController::summoner) add(SummonerController::summoner);
    for (const PlayerController* follower : enabledFollowers.All()) add(follower);
    return all;
}
