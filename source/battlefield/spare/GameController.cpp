// Operations that no battle uses yet.
#include "battlefield/GameController.h"

#include <algorithm>

#include "battlefield/BattleLattice.h"
#include "core/AddMaths.h"
#include "units/SummonerController.h"

namespace {
using Points = GameController::Points;

constexpr std::size_t RANDOM_CHOICE_COUNT = 4;
/// The offsets of two rings of points around a battle point, the inner ring first. x counts half distances between two
/// points of a row, y counts rows.
constexpr vec2 TWO_RINGS[] = {{-1, -1}, {1, -1}, {0, -2}, {-1, 1},  {1, 1},  {0, 2},  {-1, -3}, {1, -3}, {0, -4},
                              {-1, 3},  {1, 3},  {0, 4},  {-2, -2}, {-2, 0}, {-2, 2}, {2, -2},  {2, 0},  {2, 2}};

Points OnlyPointsWithin(Points points, vec3 centre, float radius) {
    std::erase_if(points,
                  [&](const BattlePoint* point) { return !AddMaths::IsInRange(point->globalPos, centre, radius); });
    return points;
}
}  // namespace

Points GameController::GetInRangeBattlePoints(vec3 callerPos, float radius) {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner) return {};
    return OnlyPointsWithin(TheLattice().GetAvailableBattlePoints(summoner->visionRadius), callerPos, radius);
}

/// Returns a random free point within `radius` of `centre`: one of the four that are nearest to the caller. Only points
/// to which the summoner can send units count.
BattlePoint* GameController::GetRandomBattlePoint(vec3 callerPos, vec3 centre, float radius) {
    // The lattice is the grid of all battle points around the summoner.
    Points points =
        OnlyPointsWithin(TheLattice().GetAvailableBattlePoints(SummonerController::MoveRangeRadius()), centre, radius);
    if (points.empty()) return nullptr;
    std::ranges::stable_sort(points, {}, [callerPos](const BattlePoint* point) {
        return AddMaths::GroundDistance(point->globalPos, callerPos);
    });
    if (points.size() > RANDOM_CHOICE_COUNT) points.resize(RANDOM_CHOICE_COUNT);
    return Chance::OneOf(points);
}

BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, vec3 centre, float radius) {
    return GetNearestBattlePoint(callerPos, centre, radius, vec3(0), 0);
}

/// Returns the free point nearest to the caller that lies within `radius` of `centre`, but outside a second circle.
/// Only points to which the summoner can send units count.
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, vec3 centre, float radius, vec3 excludedCentre,
                                                   float excludedRadius) {
    Points points =
        OnlyPointsWithin(TheLattice().GetAvailableBattlePoints(SummonerController::MoveRangeRadius()), centre, radius);
    std::erase_if(points, [&](const BattlePoint* point) {
        return AddMaths::IsInRange(point->globalPos, excludedCentre, excludedRadius);
    });
    return GetNearestBattlePoint(callerPos, points);
}

/// Returns the points in two rings around `centrePoint`, free or not.
Points GameController::GetSurroundBattlePoints_HexRad2(const BattlePoint* centrePoint) {
    Points pointsAround;
    if (!centrePoint) return pointsAround;
    for (const vec2 step : TWO_RINGS) {
        const vec3 offset{step.x * bPDist_hor / 2, 0, step.y * bPDist_ver};
        if (BattlePoint* point = GetBattlePoint(centrePoint->globalPos + offset)) pointsAround.push_back(point);
    }
    return pointsAround;
}
