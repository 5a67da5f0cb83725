#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"

/// The grid of all battle points, the positions where characters stand in a fight. When the summoner stops to fight,
/// the grid moves so that she is in its middle. Characters occupy and release the points themselves.
///
/// Functions that find no suitable point return null or an empty list. Many functions search for a free point for a
/// character. These are their parameters:
///
/// `callerPos`: the position of the character, or the place where it should go. Functions return the suitable point
/// nearest to this position.
///
/// `maxSummonerDistance`: the greatest distance between the point and the summoner, in units. 0 means any distance.
///
/// `requiredSideX`: 1 if the point must be to the right of `callerPos`, -1 for the left, 0 for any side.
///
/// `requiredSideZ`: 1 if the point must be above `callerPos` on the screen, -1 for below, 0 for any side. If this is
/// not 0, `requiredSideX` must not be 0 either.
///
/// `alsoAllowedPoint`: the point that the character already occupies, or null. The function may return this point, too,
/// but only if another point is free.
class BattleLattice {
public:
    using Points = std::vector<BattlePoint*>;

    static constexpr float bPDist_hor = GameController::bPDist_hor;
    static constexpr float bPDist_ver = GameController::bPDist_ver;

    // ---- lattice
    /// Creates the battle points, where characters stand in a fight, with positions relative to the summoner. The
    /// points fill an ellipse around her, which extends `radius` units to the left and to the right, and less up and
    /// down. The first point is her own.
    void CalculateBattlePoints_Local(float radius);
    /// Moves the whole grid of battle points, where characters stand in a fight, so that the summoner is in its middle.
    /// Called when she stops walking in order to fight.
    void CalculateBattlePoints_Global();
    const std::vector<std::unique_ptr<BattlePoint>>& BattlePoints() const { return battlePoints; }

    // ---- single points
    BattlePoint* GetBattlePoint(int index) const;
    BattlePoint* GetBattlePoint(vec3 globalPos) const;

    // ---- free points: neither occupied nor reserved around one of our units
    /// Returns the free points that are at most `maxSummonerDistance` units away from the summoner; 0 means any
    /// distance. Outside a fight, the list is empty. If an obstacle blocks her way, `excludeBeyondObstacle` leaves out
    /// the points behind the obstacle.
    Points GetAvailableBattlePoints(float maxSummonerDistance, bool excludeBeyondObstacle = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, const Points& excludedPoints) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                                       BattlePoint* alsoAllowedPoint) const;
    /// Finds a place from which a character at `callerPos` can attack a target at `pivot`. Returns the nearest free
    /// point that is at most `maxPivotDistance` units away from the target, or null. `requiredSideX` is 1 if the point
    /// must be to the right of the character, -1 for the left, 0 for any side. `requiredSideZ` is the same for above
    /// and below. `maxSummonerDistance` only matters if a side is required.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                               float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                               BattlePoint* alsoAllowedPoint) const;
    /// Returns the free point nearest to `callerPos`, or null. The point is at most `maxSummonerDistance` units away
    /// from the summoner; 0 means any distance. If an obstacle blocks her way, the point is also in front of the
    /// obstacle, and at most `maxObstacleDistance` units away from it.
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                     float maxSummonerDistance) const;

    // ---- surrounding points, free or not
    Points GetSurroundBattlePoints(vec3 centre, float radius) const;
    /// Returns the four diagonal neighbours of a point.
    Points GetSurroundBattlePoints(const BattlePoint* centrePoint) const;
    /// Returns the points around an enemy that stands on `centrePoint`: three points below the enemy, and
    /// 3 * `rowsAbove` points above it. `rowsAbove` is 1 for most enemies, and higher for tall ones.
    Points GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) const;
    /// Returns the points around the boss General Novak, who stands on `centrePoint`. The list includes the points that
    /// his large figure covers.
    Points GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint) const;
    /// Returns the four points around the summoner. A point that does not exist is null. Also marks the point on which
    /// she stands as occupied.
    Points GetSurroundBattlePoints_Summoner();
    /// Returns the points near `centrePoint` over which a crowd of units can spread out, the nearer ones first. They
    /// are at most `maxSummonerDistance` away from the summoner; 0 means any distance.
    Points GetSurroundBattlePointsPlus(const BattlePoint* centrePoint, float maxSummonerDistance) const;
    /// Creates four points around a character that fights away from the summoner, where the lattice has no points.
    /// Their positions are relative to the character. The caller owns them.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

private:
    void AddPoint(float x, float z);
    void AddRing(float ringNumber);
    Points FreePointsOnSide(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                            BattlePoint* alsoAllowedPoint) const;

    std::vector<std::unique_ptr<BattlePoint>> battlePoints;
    /// All points except the summoner's own. The function CellKey calculates the key of a point from its position.
    std::unordered_map<int, BattlePoint*> pointsByCell;
};
