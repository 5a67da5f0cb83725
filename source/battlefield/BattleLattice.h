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
/// `radiusFromMidPoint`: the place must be this near to the summoner; 0 means any distance.
///
/// `dirRight`, `dirUp`: the place must be on this side of the caller. 1 means right or up, -1 left or down, 0 any side.
/// `dirUp` can only be used together with `dirRight`.
///
/// `include`: a place that may be returned although it is occupied, such as the caller's own.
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
    Points GetAvailableBattlePoints(float radiusFromMidPoint, bool checkObstacleDir = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, const Points& forbidden) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                       BattlePoint* include) const;
    /// Returns the free place nearest to the caller that is within `radiusFromPivot` of the pivot and within
    /// `radiusFromMidPoint` of the summoner. If both directions are 0, the summoner's move range replaces
    /// `radiusFromMidPoint`. The class comment explains the other parameters.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float radiusFromMidPoint, vec3 pivot,
                                               float radiusFromPivot, int dirRight, int dirUp,
                                               BattlePoint* include) const;
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float callerRadius,
                                                     float radiusFromMidPoint) const;

    // ---- surrounding places, free or not
    Points GetSurroundBattlePoints(vec3 midPos, float radius) const;
    Points GetSurroundBattlePoints(const BattlePoint* midPoint) const;
    Points GetSurroundBattlePoints_Hex(const BattlePoint* midPoint, int height) const;
    Points GetSurroundBattlePoints_Novak(const BattlePoint* midPoint) const;
    Points GetSurroundBattlePoints_Summoner();
    Points GetSurroundBattlePointsPlus(const BattlePoint* midPoint, float radius) const;
    /// Creates four places around a character that stands outside the summoner's fight. The caller owns them.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

private:
    void Add(float x, float z);
    void AddRing(float ring);
    Points Candidates(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp, BattlePoint* include) const;

    std::vector<std::unique_ptr<BattlePoint>> battlePoints;
    std::unordered_map<int, BattlePoint*> byCell;  // the places by their cell of the honeycomb, without the summoner's
};
