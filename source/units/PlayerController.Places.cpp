#include "units/PlayerController.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

namespace {
/// The nearest that passes; of equally near ones the first.
template <class Places, class Condition>
BattlePoint* GetNearestPos(const Places& points, vec3 start, Condition passes) {
    return Helper::Least<BattlePoint>(
        points, [start](const BattlePoint* point) { return AddMaths::GroundDistance(point->globalPos, start); },
        [passes](const BattlePoint* point) { return point && passes(*point); });
}

/// Looks in the target's direction first, then on its side, then anywhere.
template <class Search>
BattlePoint* SearchWider(int right, int up, int maxSearch, Search search) {
    const int directions[][2] = {{right, up}, {right, 0}, {0, 0}};
    for (int i = 0; i < maxSearch && i < 3; ++i)
        if (BattlePoint* found = search(directions[i][0], directions[i][1])) return found;
    return nullptr;
}
}  // namespace

// ---- where it stands

vec3 PlayerController::PlaceInFormation() const {
    return ObstacleController::InFront(life.summonSlot->transform->Position());
}

void PlayerController::CurBattlePoint(BattlePoint* point) {
    if (point && life.battlePoint != point) life.ghostMovePoint = point->globalPos;
    life.battlePoint.Take(point, object);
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
    // It shoots over the obstacle, or waits there until they come.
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

// ---- where others stand round it

void PlayerController::ArrangeSurroundPoints() {
    ClearSurroundPoints();
    SurroundPoints(GameController::GetSurroundBattlePoints(life.battlePoint));
}

void PlayerController::ClearSurroundPoints() {
    // Characters give their places back themselves.
    for (BattlePoint* point : life.surroundPoints)
        if (point && point->occupier && point->occupier->tag != PLAYER_TAG && point->occupier->tag != ENEMY_TAG)
            point->occupier = nullptr;
    life.surroundPoints.clear();
}

BattlePoint* PlayerController::GetNearestSurroundPos(vec3 acquirerPos) const {
    const auto isFree = [](const BattlePoint& point) { return !point.occupier; };
    BattlePoint* place = GetNearestPos(life.surroundPoints, acquirerPos, isFree);
    if (place || !life.battlePoint || life.surroundPoints.empty()) return place;
    // In a crowd its neighbours stand there. Whoever fights it can do so from straight above or below, too.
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
