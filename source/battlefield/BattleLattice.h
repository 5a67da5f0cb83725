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
/// they return the first. `dirRight` and `dirUp` are -1, 1, or 0 for any direction; `dirUp` can only be used together
/// with `dirRight`.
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
    /// Returns the nearest free place in range of the pivot. If both directions are 0, the summoner's move range is
    /// used instead of `radiusFromMidPoint`.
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
    /// Creates four places around a character. The caller owns them.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

private:
    void Add(float x, float z);
    void AddRing(float ring);
    Points Candidates(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp, BattlePoint* include) const;

    std::vector<std::unique_ptr<BattlePoint>> battlePoints;
    std::unordered_map<int, BattlePoint*> byCell;  // without the summoner's place
};
