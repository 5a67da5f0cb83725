#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"

/// The places where characters stand when the summoner stops to fight. They form a flat honeycomb around her and move
/// with her. Characters occupy and release the places themselves.
///
/// The functions return null or an empty list if there is no suitable place. Of several places that are equally near,
/// they return the first. Most of them search for a free place near the caller, and share these parameters:
///
/// `maxSummonerDistance`: the place must be this near to the summoner; 0 means any distance.
///
/// `requiredSideX`, `requiredSideZ`: the place must be on this side of the caller. 1 means right or up, -1 left or
/// down, 0 any side. `requiredSideZ` can only be used together with `requiredSideX`.
///
/// `alsoAllowedPoint`: a place that may be returned although it is occupied, such as the caller's own.
class BattleLattice {
public:
    using Points = std::vector<BattlePoint*>;

    static constexpr float bPDist_hor = GameController::bPDist_hor;
    static constexpr float bPDist_ver = GameController::bPDist_ver;

    // ---- lattice
    /// Creates the places in an ellipse. The first one belongs to the summoner.
    void CalculateBattlePoints_Local(float radius);
    /// Moves the places to the summoner's present position.
    void CalculateBattlePoints_Global();
    const std::vector<std::unique_ptr<BattlePoint>>& BattlePoints() const { return battlePoints; }

    // ---- single places
    BattlePoint* GetBattlePoint(int index) const;
    BattlePoint* GetBattlePoint(vec3 globalPos) const;

    // ---- free places: neither occupied nor reserved around one of our units
    Points GetAvailableBattlePoints(float maxSummonerDistance, bool excludeBeyondObstacle = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, const Points& excludedPoints) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                                       BattlePoint* alsoAllowedPoint) const;
    /// Returns the free place nearest to the caller that is within `maxPivotDistance` of the pivot and within
    /// `maxSummonerDistance` of the summoner. If both directions are 0, the summoner's move range replaces
    /// `maxSummonerDistance`. The class comment explains the other parameters.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                               float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                               BattlePoint* alsoAllowedPoint) const;
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                     float maxSummonerDistance) const;

    // ---- surrounding places, free or not
    Points GetSurroundBattlePoints(vec3 centre, float radius) const;
    Points GetSurroundBattlePoints(const BattlePoint* centrePoint) const;
    Points GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) const;
    Points GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint) const;
    Points GetSurroundBattlePoints_Summoner();
    Points GetSurroundBattlePointsPlus(const BattlePoint* centrePoint, float maxSummonerDistance) const;
    /// Creates four places around a character that stands outside the summoner's fight. The caller owns them.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

private:
    void AddPoint(float x, float z);
    void AddRing(float ringNumber);
    Points FreePointsOnSide(vec3 callerPos, float maxSummonerDistance, int requiredSideX, int requiredSideZ,
                            BattlePoint* alsoAllowedPoint) const;

    std::vector<std::unique_ptr<BattlePoint>> battlePoints;
    std::unordered_map<int, BattlePoint*>
        pointsByCell;  // the places by their cell of the honeycomb, without the summoner's
};
