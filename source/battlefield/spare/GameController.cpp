// Operations that no battle uses yet.
#include "battlefield/GameController.h"

#include <algorithm>

#include "battlefield/BattleLattice.h"
#include "core/AddMaths.h"
#include "units/SummonerController.h"

namespace {
using Points = GameController::Points;

constexpr std::size_t CHOICE = 4;
// Offsets of the places, the inner ring first. x counts half distances between two places, y counts rows.
constexpr vec2 TWO_RINGS[] = {{-1, -1}, {1, -1}, {0, -2}, {-1, 1},  {1, 1},  {0, 2},  {-1, -3}, {1, -3}, {0, -4},
                              {-1, 3},  {1, 3},  {0, 4},  {-2, -2}, {-2, 0}, {-2, 2}, {2, -2},  {2, 0},  {2, 2}};

Points Within(Points points, vec3 middle, float radius) {
    std::erase_if(points,
                  [&](const BattlePoint* point) { return !AddMaths::IsInRange(point->globalPos, middle, radius); });
    return points;
}
}  // namespace

Points GameController::GetInRangeBattlePoints(vec3 callerPos, float radius) {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner) return {};
    return Within(TheLattice().GetAvailableBattlePoints(summoner->visionRadius), callerPos, radius);
}

BattlePoint* GameController::GetRandomBattlePoint(vec3 callerPos, vec3 midPoint, float radius) {
    Points points =
        Within(TheLattice().GetAvailableBattlePoints(SummonerController::MoveRangeRadius()), midPoint, radius);
    if (points.empty()) return nullptr;
    std::ranges::stable_sort(points, {}, [callerPos](const BattlePoint* point) {
        return AddMaths::GroundDistance(point->globalPos, callerPos);
    });
    if (points.size() > CHOICE) points.resize(CHOICE);
    return Chance::OneOf(points);
}

BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, vec3 midPoint, float radius) {
    return GetNearestBattlePoint(callerPos, midPoint, radius, vec3(0), 0);
}

BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, vec3 midPoint, float radius, vec3 awayFromPos,
                                                   float awayFromRadius) {
    Points points =
        Within(TheLattice().GetAvailableBattlePoints(SummonerController::MoveRangeRadius()), midPoint, radius);
    std::erase_if(points, [&](const BattlePoint* point) {
        return AddMaths::IsInRange(point->globalPos, awayFromPos, awayFromRadius);
    });
    return GetNearestBattlePoint(callerPos, points);
}

Points GameController::GetSurroundBattlePoints_HexRad2(const BattlePoint* midPoint) {
    Points found;
    if (!midPoint) return found;
    for (const vec2 step : TWO_RINGS) {
        const vec3 way{step.x * bPDist_hor / 2, 0, step.y * bPDist_ver};
        if (BattlePoint* point = GetBattlePoint(midPoint->globalPos + way)) found.push_back(point);
    }
    return found;
}
