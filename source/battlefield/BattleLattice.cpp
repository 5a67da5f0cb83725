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

/// The distances between two points of a row and between two rows. Every other row is shifted by HALF_SPACING.
constexpr float POINT_SPACING = BattleLattice::bPDist_hor, ROW_SPACING = BattleLattice::bPDist_ver,
                HALF_SPACING = POINT_SPACING / 2;

constexpr std::array<vec2, 4> DIAGONAL_OFFSETS{{{-HALF_SPACING, ROW_SPACING},
                                                {HALF_SPACING, ROW_SPACING},
                                                {-HALF_SPACING, -ROW_SPACING},
                                                {HALF_SPACING, -ROW_SPACING}}};
/// Around and behind the boss General Novak, whose large figure covers the last six of these points.
constexpr std::array<vec2, 12> GENERAL_NOVAK_OFFSETS{{{-HALF_SPACING, -ROW_SPACING},
                                                      {HALF_SPACING, -ROW_SPACING},
                                                      {-POINT_SPACING, 0},
                                                      {POINT_SPACING, 0},
                                                      {-POINT_SPACING, 2 * ROW_SPACING},
                                                      {POINT_SPACING, 2 * ROW_SPACING},
                                                      {-HALF_SPACING, ROW_SPACING},
                                                      {0, 2 * ROW_SPACING},
                                                      {HALF_SPACING, ROW_SPACING},
                                                      {-HALF_SPACING, 3 * ROW_SPACING},
                                                      {0, 4 * ROW_SPACING},
                                                      {HALF_SPACING, 3 * ROW_SPACING}}};

/// Returns the offsets from the centre of a square grid to the places around the centre. Neighbouring places are
/// POINT_SPACING units apart. A step leads to the next place above, below, left or right. The list contains the places
/// that are up to six steps away, those with the fewest steps first.
const std::vector<vec2>& OffsetsWithinSixSteps() {
    static const std::vector<vec2> OFFSETS = [] {
        // Begins with the centre, and adds the four neighbours of each place in the list. The loop also reaches the
        // places that have just been added.
        std::vector<vec2> places{{0, 0}};  // counted in steps from the centre
        for (std::size_t i = 0; i < places.size(); ++i)
            for (const vec2 step : {vec2(0, 1), vec2(0, -1), vec2(-1, 0), vec2(1, 0)}) {
                const vec2 neighbour = places[i] + step;
                const float stepsFromCentre = std::abs(neighbour.x) + std::abs(neighbour.y);
                if (stepsFromCentre <= 6) Helper::AddOnce(places, neighbour);
            }
        places.erase(places.begin());  // the centre itself

        for (vec2& place : places) place *= POINT_SPACING;  // from steps to units
        return places;
    }();
    return OFFSETS;
}

/// Returns the key of the grid cell at this position, which is relative to the lattice's centre. Every other cell
/// contains a battle point.
int CellKey(vec3 offsetFromCentre) {
    constexpr int KEYS_PER_ROW = 1 << 12;
    return static_cast<int>(std::lround(offsetFromCentre.z / ROW_SPACING)) * KEYS_PER_ROW +
           static_cast<int>(std::lround(offsetFromCentre.x / HALF_SPACING));
}

bool IsWithinDistance(vec3 position, vec3 centre, float maxDistance) {
    return AddMaths::GroundDistance(position, centre) <= maxDistance;
}

/// Returns the points on the given side of the caller. The result is empty if `requiredSideX` is 0.
Points OnlyPointsOnSide(Points points, vec3 callerPos, int requiredSideX, int requiredSideZ) {
    std::erase_if(points, [&](const BattlePoint* point) {
        return Helper::ViewDirectionXZ(callerPos, point->globalPos) != requiredSideX ||
               (requiredSideZ != 0 && Helper::ViewDirectionXZUp(callerPos, point->globalPos) != requiredSideZ);
    });
    return points;
}

vec3 SummonerPosition() {
    const SummonerController* summoner = SummonerController::summoner;
    return summoner ? summoner->object->Position() : vec3(0);
}

/// Returns the existing points at these offsets from the centre.
template <class Offsets>
Points PointsAtOffsets(const BattleLattice& lattice, vec3 centre, const Offsets& offsets) {
    Points points;
    for (const vec2 offset : offsets)
        if (BattlePoint* point = lattice.GetBattlePoint(centre + vec3(offset.x, 0, offset.y))) points.push_back(point);
    return points;
}

}  // namespace

// ---- lattice

/// Creates the battle points, where characters stand in a fight. They fill the range `radius` around the summoner. The
/// ground is seen at a slant, so a range is an ellipse: it extends `radius` units to the left and to the right, but
/// only `radius * IsoPercentage` units up and down.
void BattleLattice::CalculateBattlePoints_Local(float radius) {
    battlePoints.clear();
    AddPoint(0, 0);  // the summoner's own point

    // Adds hexagonal rings around her, up to the top of the ellipse. Each ring is one row higher than the one before.
    const float distanceToTop = radius * Const::IsoPercentage;
    const int ringCount = Helper::round(distanceToTop / ROW_SPACING);
    for (int ring = 1; ring <= ringCount; ++ring) AddRing(static_cast<float>(ring));

    // The rings are wider than the ellipse. Removes their points that are out of range.
    const auto isOutOfRange = [radius](const auto& point) {
        return !AddMaths::IsInRange(point->localPos, /*middle=*/vec3(0), radius);
    };
    if (ringCount > 0) std::erase_if(battlePoints, isOutOfRange);

    // Lets GetBattlePoint find the points by their position. Leaves out point 0: it belongs to the summoner, so nobody
    // else may find it.
    pointsByCell.clear();
    for (std::size_t i = 1; i < battlePoints.size(); ++i)
        pointsByCell.emplace(CellKey(battlePoints[i]->localPos), battlePoints[i].get());
}

void BattleLattice::AddPoint(float x, float z) { battlePoints.push_back(std::make_unique<BattlePoint>(vec3(x, 0, z))); }

/// Adds the points of one hexagonal ring around the summoner. For example, ring 2 has twelve points, which are added in
/// this order:
///
///         5   3   7
///       4           6
///     1               2
///       9           11
///         10  8   12
///
/// The order matters: if several points are equally near to a character, the first one is chosen.
void BattleLattice::AddRing(float ringNumber) {
    AddPoint(-POINT_SPACING * ringNumber, 0);  // 1: the left corner
    AddPoint(POINT_SPACING * ringNumber, 0);   // 2: the right corner

    for (const float side : {1.0f, -1.0f}) {  // the upper half of the ring, then the lower half
        // 3 and 8: the horizontal edge, without its two corners.
        const float cornerX = HALF_SPACING * ringNumber, cornerZ = side * ROW_SPACING * ringNumber;
        for (float i = 1; i < ringNumber; ++i) AddPoint(-cornerX + POINT_SPACING * i, cornerZ);

        // 4 and 9: the slanting edge on the left, without its corners.
        // 5 and 10: the corner between both edges.
        for (float i = 1; i < ringNumber; ++i) AddPoint(-cornerX - HALF_SPACING * i, cornerZ - side * ROW_SPACING * i);
        AddPoint(-cornerX, cornerZ);

        // 6 and 11, 7 and 12: the same on the right.
        for (float i = 1; i < ringNumber; ++i) AddPoint(cornerX + HALF_SPACING * i, cornerZ - side * ROW_SPACING * i);
        AddPoint(cornerX, cornerZ);
    }
}

void BattleLattice::CalculateBattlePoints_Global() {
    const vec3 summonerPosition = SummonerPosition();
    for (const auto& point : battlePoints) point->globalPos = summonerPosition + point->localPos;
}

// ---- single points

BattlePoint* BattleLattice::GetBattlePoint(int index) const {
    return battlePoints.empty() ? nullptr : battlePoints.at(index).get();
}

BattlePoint* BattleLattice::GetBattlePoint(vec3 globalPos) const {
    if (battlePoints.empty()) return nullptr;
    const auto cell = pointsByCell.find(CellKey(globalPos - battlePoints.front()->globalPos));
    const bool isOnPoint =
        cell != pointsByCell.end() && IsWithinDistance(cell->second->globalPos, globalPos, Const::ColRadius);
    return isOnPoint ? cell->second : nullptr;
}

// ---- free points

/// Returns the free battle points, to which a character can go during a fight. Outside a fight, returns an empty list,
/// because the points do not follow the summoner while she walks.
BattleLattice::Points BattleLattice::GetAvailableBattlePoints(float maxSummonerDistance,
                                                              bool excludeBeyondObstacle) const {
    // During a fight, the points around the summoner and her units are reserved for the enemies that attack them. So if
    // no point is reserved, there is no fight.
    const Points reservedPoints = PlayerController::AllSurroundPoints();
    const bool isFight = !reservedPoints.empty();
    if (!isFight) return {};

    Points available;
    for (std::size_t i = 1; i < battlePoints.size(); ++i) {  // point 0 is the summoner's own
        BattlePoint* point = battlePoints[i].get();
        if (point->occupier) continue;

        const bool hasDistanceLimit = maxSummonerDistance > 0;
        const bool isTooFarFromSummoner =
            hasDistanceLimit && !AddMaths::IsInRange(point->localPos, /*middle=*/vec3(0), maxSummonerDistance);
        if (isTooFarFromSummoner) continue;

        if (Helper::Contains(reservedPoints, point)) continue;

        // With `excludeBeyondObstacle`, leaves out the points beyond the obstacle that blocks the summoner's way.
        const bool isExcluded =
            excludeBeyondObstacle && SummonerController::TargetIsAtObstacleDirection(point->globalPos);
        if (isExcluded) continue;

        available.push_back(point);
    }
    return available;
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, const Points& points) {
    return Helper::WithLowest<BattlePoint>(points, [callerPos](const BattlePoint* point) {
        const vec3 offset = point->globalPos - callerPos;
        return glm::dot(offset, offset);
    });
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance,
                                                  const Points& excludedPoints) const {
    Points candidates = GetAvailableBattlePoints(maxSummonerDistance);
    std::erase_if(candidates, [&](BattlePoint* point) { return Helper::Contains(excludedPoints, point); });
    return GetNearestBattlePoint(callerPos, candidates);
}

/// Returns the free points on the required sides of the caller, and `alsoAllowedPoint`. If no such point is free,
/// returns an empty list. For the sides, 1 means right or up, -1 left or down, and 0 any side.
BattleLattice::Points BattleLattice::FreePointsOnSide(vec3 callerPos, float maxSummonerDistance, int requiredSideX,
                                                      int requiredSideZ, BattlePoint* alsoAllowedPoint) const {
    Points candidates = GetAvailableBattlePoints(maxSummonerDistance);
    if (requiredSideX != 0 || requiredSideZ != 0)
        candidates = OnlyPointsOnSide(std::move(candidates), callerPos, requiredSideX, requiredSideZ);
    const bool hasFreePoint = !candidates.empty();
    if (hasFreePoint) Helper::AddOnce(candidates, alsoAllowedPoint);
    return candidates;
}

BattlePoint* BattleLattice::GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX,
                                                  int requiredSideZ, BattlePoint* alsoAllowedPoint) const {
    return GetNearestBattlePoint(
        callerPos, FreePointsOnSide(callerPos, maxSummonerDistance, requiredSideX, requiredSideZ, alsoAllowedPoint));
}

/// Finds a place from which the caller can attack a target at `pivot`: the nearest free point that is at most
/// `maxPivotDistance` units away from the target.
BattlePoint* BattleLattice::GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                                          float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                                          BattlePoint* alsoAllowedPoint) const {
    const bool isAnySideAllowed = requiredSideX == 0 && requiredSideZ == 0;
    // Without a required side, the whole move range of the summoner is searched.
    const float distanceLimit = isAnySideAllowed ? SummonerController::MoveRangeRadius() : maxSummonerDistance;
    Points candidates = FreePointsOnSide(callerPos, distanceLimit, requiredSideX, requiredSideZ, alsoAllowedPoint);
    std::erase_if(candidates, [&](const BattlePoint* point) {
        return !AddMaths::IsInRange(point->globalPos, pivot, maxPivotDistance);
    });
    return GetNearestBattlePoint(callerPos, candidates);
}

/// Returns the free point nearest to the caller that is in front of the obstacle in the summoner's way, and at most
/// `maxObstacleDistance` away from it.
BattlePoint* BattleLattice::GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                                float maxSummonerDistance) const {
    Points candidates = GetAvailableBattlePoints(maxSummonerDistance, /*excludeBeyondObstacle=*/true);
    // An obstacle is long, so the distance to the nearest of the marks along it counts.
    if (const ObstacleController* obstacle = SummonerController::ActiveObstacle())
        std::erase_if(candidates, [&](const BattlePoint* point) {
            return std::ranges::none_of(obstacle->SurroundMarks(), [&](const Object* mark) {
                return mark && AddMaths::IsInRange(point->globalPos, mark->Position(), maxObstacleDistance);
            });
        });
    return GetNearestBattlePoint(callerPos, candidates);
}

// ---- surrounding points

BattleLattice::Points BattleLattice::GetSurroundBattlePoints(vec3 centre, float radius) const {
    Points nearbyPoints;
    for (const auto& point : battlePoints)
        if (IsWithinDistance(point->globalPos, centre, radius)) nearbyPoints.push_back(point.get());
    return nearbyPoints;
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints(const BattlePoint* centrePoint) const {
    return centrePoint ? PointsAtOffsets(*this, centrePoint->globalPos, DIAGONAL_OFFSETS) : Points();
}

/// Returns the points around an enemy. They form triangles of three points each: one triangle below the enemy, and
/// `rowsAbove` triangles above. For example, these are the points (o) around an enemy (E) if `rowsAbove` is 2:
///
///       o
///     o   o
///       o
///     o   o
///       E
///     o   o
///       o
///
/// Only tall enemies have more than one triangle above.
BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) const {
    if (!centrePoint) return {};

    // The triangle below the enemy.
    std::vector<vec2> offsets{{-HALF_SPACING, -ROW_SPACING}, {HALF_SPACING, -ROW_SPACING}, {0, -2 * ROW_SPACING}};

    // The triangles above. Each has two points in one row, and its tip in the next row.
    const int trianglesAbove = std::max(rowsAbove, 1);
    for (int triangle = 1; triangle <= trianglesAbove; ++triangle) {
        const float tipZ = 2 * ROW_SPACING * static_cast<float>(triangle);
        const float baseZ = tipZ - ROW_SPACING;
        offsets.insert(offsets.end(), {{-HALF_SPACING, baseZ}, {HALF_SPACING, baseZ}, {0, tipZ}});
    }
    return PointsAtOffsets(*this, centrePoint->globalPos, offsets);
}

BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint) const {
    return centrePoint ? PointsAtOffsets(*this, centrePoint->globalPos, GENERAL_NOVAK_OFFSETS) : Points();
}

/// Returns the four points around the summoner, with null for a missing one. First marks the lattice's central point as
/// occupied by her, so that no other character takes it.
BattleLattice::Points BattleLattice::GetSurroundBattlePoints_Summoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner || battlePoints.empty()) return {};
    battlePoints.front()->occupier = summoner->object;
    Points pointsAround;
    for (const vec2 offset : DIAGONAL_OFFSETS)
        pointsAround.push_back(GetBattlePoint(summoner->object->Position() + vec3(offset.x, 0, offset.y)));
    return pointsAround;
}

/// Returns the points near `centrePoint` over which units can spread out, or none if there is only one.
BattleLattice::Points BattleLattice::GetSurroundBattlePointsPlus(const BattlePoint* centrePoint,
                                                                 float maxSummonerDistance) const {
    if (!centrePoint) return {};
    Points nearbyPoints = PointsAtOffsets(*this, centrePoint->globalPos, OffsetsWithinSixSteps());
    const vec3 summonerPosition = SummonerPosition();
    if (maxSummonerDistance > 0)
        std::erase_if(nearbyPoints, [&](const BattlePoint* point) {
            return !AddMaths::IsInRange(point->globalPos, summonerPosition, maxSummonerDistance);
        });
    const bool canSpreadOut = nearbyPoints.size() > 1;
    return canSpreadOut ? nearbyPoints : Points();
}

std::vector<std::unique_ptr<BattlePoint>> BattleLattice::GetLocalSurroundBattlePoints() {
    std::vector<std::unique_ptr<BattlePoint>> points;
    for (const vec2 offset : DIAGONAL_OFFSETS)
        points.push_back(std::make_unique<BattlePoint>(vec3(offset.x, 0, offset.y)));
    return points;
}
