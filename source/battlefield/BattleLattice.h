#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"

/// The grid of all battle points, the positions where characters stand in a fight. When the summoner stops to fight,
/// the grid moves so that she is in its middle. Characters occupy and release the points themselves.
///
/// Functions that find no suitable point return null or an empty list. Many of them search for a free point, and have
/// these parameters:
///
/// `callerPos`: the returned point is the one nearest to this position, usually that of a character that needs a place.
///
/// `maxSummonerDistance`: the greatest distance between the point and the summoner, in units. 0 means any distance.
///
/// `requiredSideX`, `requiredSideZ`: on which side of `callerPos` the point must be. 1 means right or up, -1 left or
/// down, 0 any side. `requiredSideZ` can only be used together with `requiredSideX`.
///
/// `alsoAllowedPoint`: a point that may be returned although it is occupied, such as the character's own; or null. It
/// is ignored if no other point is free.
class BattleLattice {
public:
    using Points = std::vector<BattlePoint*>;

    static constexpr float bPDist_hor = GameController::bPDist_hor;
    static constexpr float bPDist_ver = GameController::bPDist_ver;

    // ---- lattice
    /// Creates the battle points, where characters stand in a fight. They fill an ellipse around the summoner, which
    /// extends `radius` units to the left and to the right, and less up and down. The first point is her own.
    void CalculateBattlePoints_Local(float radius);
    /// Moves all points to the summoner's present position. Called when she stops to fight.
    void CalculateBattlePoints_Global();
    const std::vector<std::unique_ptr<BattlePoint>>& BattlePoints() const { return battlePoints; }

    // ---- single points
    BattlePoint* GetBattlePoint(int index) const;
    BattlePoint* GetBattlePoint(vec3 globalPos) const;

    // ---- free points: neither occupied nor reserved around one of our units
    /// Returns the free points at most `maxSummonerDistance` away from the summoner; 0 means any distance. Returns none
    /// outside a fight. `excludeBeyondObstacle` leaves out the points on the far side of the obstacle in her way.
    Points GetAvailableBattlePoints(float maxSummonerDistance, bool excludeBeyondObstacle = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, const Points& excludedPoints) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                                       BattlePoint* alsoAllowedPoint) const;
    /// Finds a place from which a character at `callerPos` can attack a target at `pivot`. Returns the free point
    /// nearest to the character that is at most `maxPivotDistance` units away from the target, or null. The point is on
    /// the required sides of the character: 1 is right or up, -1 is left or down, 0 is any side.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                               float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                               BattlePoint* alsoAllowedPoint) const;
    /// Returns the free point nearest to `callerPos`, or null. If an obstacle is in the summoner's way, the point is on
    /// her side of the obstacle, at most `maxObstacleDistance` units away from it. The distance between the point and
    /// the summoner is at most `maxSummonerDistance`; 0 means any distance.
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                     float maxSummonerDistance) const;

    // ---- surrounding points, free or not
    Points GetSurroundBattlePoints(vec3 centre, float radius) const;
    /// Returns the four diagonal neighbours of a point.
    Points GetSurroundBattlePoints(const BattlePoint* centrePoint) const;
    /// Returns the points around an enemy that stands on `centrePoint`: three points below the enemy, and
    /// 3 * `rowsAbove` points above it. `rowsAbove` is 1 for most enemies, and higher for tall ones.
    Points GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) const;
    /// Returns the points around the boss General Novak, who stands on `centrePoint`, and those that his large figure
    /// covers.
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
    /// Finds a point by its position in the grid, from which the key is calculated. Does not contain the summoner's own
    /// point.
    std::unordered_map<int, BattlePoint*> pointsByCell;
};
