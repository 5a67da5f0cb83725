#include "battlefield/BattleLattice.h"

#include <array>
#include <cmath>

#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

namespace {

using Points = BattleLattice::Points;

// H is the distance between two places of a row, V the distance between two rows. Each row is shifted by HALF.
constexpr float H = BattleLattice::bPDist_hor, V = BattleLattice::bPDist_ver, HALF = H / 2;

constexpr std::array<vec2, 4> DIAGONAL{{{-HALF, V}, {HALF, V}, {-HALF, -V}, {HALF, -V}}};
/// The places that General Novak fills with soldiers.
constexpr std::array<vec2, 12> NOVAK{{{-HALF, -V},
                                      {HALF, -V},
                                      {-H, 0},
                                      {H, 0},
                                      {-H, 2 * V},
                                      {H, 2 * V},
                                      {-HALF, V},
                                      {0, 2 * V},
                                      {HALF, V},
                                      {-HALF, 3 * V},
                                      {0, 4 * V},
                                      {HALF, 3 * V}}};

/// Returns all offsets within six steps up, down, left or right, the nearest first.
const std::vector<vec2>& StepsAround() {
    static const std::vector<vec2> STEPS = [] {
        std::vector<vec2> steps{{0, 0}};
        for (std::size_t at = 0; at < steps.size(); ++at)
            for (const vec2 way : {vec2(0, 1), vec2(0, -1), vec2(-1, 0), vec2(1, 0)}) {
                const vec2 next = steps[at] + way;
                if (std::abs(next.x) + std::abs(next.y) <= 6) Helper::AddOnce(steps, next);
            }
        steps.erase(steps.begin());
        for (vec2& step : steps) step *= H;
        return steps;
    }();
    return STEPS;
}

/// Returns a key for the place of the honeycomb that is nearest to a position relative to the centre.
int CellOf(vec3 local) {
    constexpr int CELLS_A_ROW = 1 << 12;
    return static_cast<int>(std::lround(local.z / V)) * CELLS_A_ROW + static_cast<int>(std::lround(local.x / HALF));
}

bool IsNear(vec3 place, vec3 middle, float radius) { return AddMaths::GroundDistance(place, middle) <= radius; }

/// Returns the points on the given side of the caller. The result is empty if `dirRight` is 0.
Points OnSide(Points points, vec3 callerPos, int dirRight, int dirUp) {
    std::erase_if(points, [&](const BattlePoint* point) {
        return Helper::ViewDirectionXZ(callerPos, point->globalPos) != dirRight ||
               (dirUp != 0 && Helper::ViewDirectionXZUp(callerPos, point->globalPos) != dirUp);
    });
    return points;
}

vec3 SummonerPosition() {
    const SummonerController* summoner = SummonerController::summoner;
    return summoner ? summoner->object->Position() : vec3(0);
}

template <class Offsets>
Points Around(const BattleLattice& lattice, vec3 middle, const Offsets& offsets) {
    Points found;
    for (const vec2 offset : offsets)
        if (BattlePoint* point = lattice.GetBattlePoint(middle + vec3(offset.x, 0, offset.y))) found.push_back(point);
    return found;
}

}  // namespace

// ---- lattice

void BattleLattice::CalculateBattlePoints_Local(float radius) {
    battlePoints.clear();
    Add(0, 0);
    const int rings = Helper::round(radius * Const::IsoPercentage / V);
    for (int ring = 1; ring <= rings; ++ring) AddRing(static_cast<float>(ring));
    if (rings > 0)
        std::erase_if(battlePoints,
                      [&](const auto& point) { return !AddMaths::IsInRange(point->localPos, vec3(0), radius); });
    byCell.clear();
    for (std::size_t i = 1; i < battlePoints.size(); ++i)
        byCell.emplace(CellOf(battlePoints[i]->localPos), battlePoints[i].get());
}

void BattleLattice::Add(float x, float z) { battlePoints.push_back(std::make_unique<BattlePoint>(vec3(x, 0, z))); }

// The order matters: of places that are equally near, the first one is taken.
void BattleLattice::AddRing(float ring) {
    Add(-H * ring, 0);
    Add(H * ring, 0);
    for (const float side : {1.0f, -1.0f}) {
        const float edge = HALF * ring, row = side * V * ring;
        for (float i = 1; i < ring; ++i) Add(-edge + H * i, row);
        for (float i = 1; i < ring; ++i) Add(-edge - HALF * i, row - side * V * i);
        Add(-edge, row);
        for (float i = 1; i < ring; ++i) Add(edge + HALF * i, row - side * V * i);
        Add(edge, row);
    }
}

void BattleLattice::CalculateBattlePoints_Global() {
    const vec3 middle = SummonerPosition();
    for (const auto& point : battlePoints) point->globalPos = middle + point->localPos;
}

// ---- single places

BattlePoint* BattleLattice::GetBattlePoint(int index) const {
    return battlePoints.empty() ? nullptr : battlePoints.at(index).get();
}

BattlePoint* BattleLattice::GetBattlePoint(vec3 globalPos) const {
    if (battlePoints.empty()) return nullptr;
    const auto found = byCell.find(CellOf(globalPos - battlePoints.front()->globalPos));
    const bool isThere = found != byCell.end() && IsNear(found->second->globalPos, globalPos, Const::ColRadius);
    return isThere ? found->second : nullptr;
}

// ---- free places

BattleLattice::Points BattleLattice::GetAvailableBattlePoints(float radiusFromMidPoint, bool checkObstacleDir) const {
    const Points surroundings = PlayerController::AllSurroundPoints();
    if (surroundings.empty()) return {};  // no unit has stopped to fight
    Points available;
    for (std::size_t i = 1; i < battlePoints.size(); ++i) {
        BattlePoint* point = battlePoints[i].get();
        if (point->occupier) continue;
        if (radiusFromMidPoint > 0 && !AddMaths::IsInRange(point->localPos, vec3(0), radiusFromMidPoint)) continue;
        if (Helper::Contains(surroundings, point)) continue;
        if (checkObstacleDir && SummonerController::TargetIsAtObstacleDirection(point->globalPos)) continue;
        available.push_back(point);
    }
    return available;
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, const Points& points) {
    return Helper::WithLowest<BattlePoint>(points, [callerPos](const BattlePoint* point) {
        const vec3 way = point->globalPos - callerPos;
        return glm::dot(way, way);
    });
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint,
                                                  const Points& forbidden) const {
    Points candidates = GetAvailableBattlePoints(radiusFromMidPoint);
    std::erase_if(candidates, [&](BattlePoint* point) { return Helper::Contains(forbidden, point); });
    return GetNearestBattlePoint(callerPos, candidates);
}

BattleLattice::Points BattleLattice::Candidates(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                                BattlePoint* include) const {
    Points candidates = GetAvailableBattlePoints(radiusFromMidPoint);
    if (dirRight != 0 || dirUp != 0) candidates = OnSide(std::move(candidates), callerPos, dirRight, dirUp);
    if (!candidates.empty()) Helper::AddOnce(candidates, include);
    return candidates;
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                                  BattlePoint* include) const {
    return GetNearestBattlePoint(callerPos, Candidates(callerPos, radiusFromMidPoint, dirRight, dirUp, include));
}

BattlePoint* BattleLattice::GetNearestSuitableBattlePoint(vec3 callerPos, float radiusFromMidPoint, vec3 pivot,
                                                          float radiusFromPivot, int dirRight, int dirUp,
                                                          BattlePoint* include) const {
    const bool anySide = dirRight == 0 && dirUp == 0;
    const float radius = anySide ? SummonerController::MoveRangeRadius() : radiusFromMidPoint;
    Points candidates = Candidates(callerPos, radius, dirRight, dirUp, include);
    std::erase_if(candidates, [&](const BattlePoint* point) {
        return !AddMaths::IsInRange(point->globalPos, pivot, radiusFromPivot);
    });
    return GetNearestBattlePoint(callerPos, candidates);
}

BattlePoint* BattleLattice::GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float callerRadius,
                                                                float radiusFromMidPoint) const {
    Points candidates = GetAvailableBattlePoints(radiusFromMidPoint, true);
    if (const ObstacleController* obstacle = SummonerController::ActiveObstacle())
        std::erase_if(candidates, [&](const BattlePoint* point) {
            return std::ranges::none_of(obstacle->SurroundMarks(), [&](const Object* mark) {
                return mark && AddMaths::IsInRange(point->globalPos, mark->Position(), callerRadius);
            });
        });
    return GetNearestBattlePoint(callerPos, candidates);
}

// ---- surrounding places

BattleLattice::Points BattleLattice::GetSurroundBattlePoints(vec3 midPos, float radius) const {
    Points found;
    for (const auto& point : battlePoints)
        if (IsNear(point->globalPos, midPos, radius)) found.push_back(point.get());
    return found;
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints(const BattlePoint* midPoint) const {
    return midPoint ? Around(*this, midPoint->globalPos, DIAGONAL) : Points();
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Hex(const BattlePoint* midPoint, int height) const {
    if (!midPoint) return {};
    std::vector<vec2> offsets{{-HALF, -V}, {HALF, -V}, {0, -2 * V}};
    for (int row = 1; row <= std::max(height, 1); ++row) {
        const float top = 2 * V * static_cast<float>(row);
        offsets.insert(offsets.end(), {{-HALF, top - V}, {HALF, top - V}, {0, top}});
    }
    return Around(*this, midPoint->globalPos, offsets);
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Novak(const BattlePoint* midPoint) const {
    return midPoint ? Around(*this, midPoint->globalPos, NOVAK) : Points();
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Summoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner || battlePoints.empty()) return {};
    battlePoints.front()->occupier = summoner->object;
    Points found;
    for (const vec2 offset : DIAGONAL)
        found.push_back(GetBattlePoint(summoner->object->Position() + vec3(offset.x, 0, offset.y)));
    return found;
}

BattleLattice::Points BattleLattice::GetSurroundBattlePointsPlus(const BattlePoint* midPoint, float radius) const {
    if (!midPoint) return {};
    Points found = Around(*this, midPoint->globalPos, StepsAround());
    if (radius > 0)
        std::erase_if(found, [middle = SummonerPosition(), radius](const BattlePoint* point) {
            return !AddMaths::IsInRange(point->globalPos, middle, radius);
        });
    return found.size() > 1 ? found : Points();
}

std::vector<std::unique_ptr<BattlePoint>> BattleLattice::GetLocalSurroundBattlePoints() {
    std::vector<std::unique_ptr<BattlePoint>> points;
    for (const vec2 offset : DIAGONAL) points.push_back(std::make_unique<BattlePoint>(vec3(offset.x, 0, offset.y)));
    return points;
}
