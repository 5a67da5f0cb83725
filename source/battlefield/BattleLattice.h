#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"

/// The battle points: positions where characters stand when the summoner stops to fight. They form a flat honeycomb
/// around her and move with her. Characters occupy and release the points themselves.
///
/// The functions return null or an empty list if there is no suitable point. Of several points that are equally near,
/// they return the first. Most of them search for a free point near the caller, and share these parameters:
///
/// `maxSummonerDistance`: the point must be this near to the summoner; 0 means any distance.
///
/// `requiredSideX`, `requiredSideZ`: the point must be on this side of the caller. 1 means right or up, -1 left or
/// down, 0 any side. `requiredSideZ` can only be used together with `requiredSideX`.
///
/// `alsoAllowedPoint`: a point that may be returned although it is occupied, such as the caller's own, or null.
class BattleLattice {
public:
    using Points = std::vector<BattlePoint*>;

    static constexpr float bPDist_hor = GameController::bPDist_hor;
    static constexpr float bPDist_ver = GameController::bPDist_ver;

    // ---- lattice
    /// Creates the points within `radius` around the summoner. The first one is her own.
    void CalculateBattlePoints_Local(float radius);
    /// Moves all points to the summoner's present position. Called when she stops to fight.
    void CalculateBattlePoints_Global();
    const std::vector<std::unique_ptr<BattlePoint>>& BattlePoints() const { return battlePoints; }

    // ---- single points
    BattlePoint* GetBattlePoint(int index) const;
    BattlePoint* GetBattlePoint(vec3 globalPos) const;

    // ---- free points: neither occupied nor reserved around one of our units
    /// Returns the free points at most `maxSummonerDistance` away from the summoner; 0 means any distance.
    /// `excludeBeyondObstacle` leaves out the points on the far side of the obstacle in her way.
    Points GetAvailableBattlePoints(float maxSummonerDistance, bool excludeBeyondObstacle = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, const Points& excludedPoints) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                                       BattlePoint* alsoAllowedPoint) const;
    /// Returns the free point nearest to the caller that is also near the caller's target: at most `maxPivotDistance`
    /// away from `pivot`, the target's position. `requiredSideX` and `requiredSideZ` say on which side of the caller
    /// the point must be: 1 is right or up, -1 is left or down, 0 is any side. The comment of the class explains the
    /// other parameters.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                               float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                               BattlePoint* alsoAllowedPoint) const;
    /// Returns the free point nearest to the caller that is in front of the obstacle in the summoner's way and at most
    /// `maxObstacleDistance` away from this obstacle.
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                     float maxSummonerDistance) const;

    // ---- surrounding points, free or not
    Points GetSurroundBattlePoints(vec3 centre, float radius) const;
    /// Returns the four diagonal neighbours of a point.
    Points GetSurroundBattlePoints(const BattlePoint* centrePoint) const;
    /// Returns the points around a character, where its opponents can stand: three below `centrePoint` and three above.
    /// For a tall character with several `rowsAbove`, there are three above for each of these rows.
    Points GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) const;
    /// Returns the points around the boss General Novak, who stands on `centrePoint`, and those that his large figure
    /// covers.
    Points GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint) const;
    /// Returns the four points around the summoner. A point that does not exist is null. Also marks the point on which
    /// she stands as occupied.
    Points GetSurroundBattlePoints_Summoner();
    /// Returns the points near `centrePoint` over which a crowd of units can spread out, the nearest first. They are at
    /// most `maxSummonerDistance` away from the summoner; 0 means any distance.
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
    std::unordered_map<int, BattlePoint*> pointsByCell;  // points by their position, without the summoner's own
};
