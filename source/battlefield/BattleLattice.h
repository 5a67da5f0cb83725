#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"

/// The places where characters stand when the summoner stops to fight: a flat honeycomb round it, which goes where it
/// goes. Characters take and leave the places themselves.
///
/// Every question answers none, or an empty list, if there is no such place. Of equally near ones the first wins.
/// Directions are -1, 1, or 0 for any; up or down is only asked beside left or right.
class BattleLattice {
public:
    using Points = std::vector<BattlePoint*>;

    static constexpr float bPDist_hor = GameController::bPDist_hor;
    static constexpr float bPDist_ver = GameController::bPDist_ver;

    // ---- the lattice
    /// Lays the places out in an ellipse. The first is the summoner's own.
    void CalculateBattlePoints_Local(float radius);
    /// Brings them to where the summoner stands now.
    void CalculateBattlePoints_Global();
    const std::vector<std::unique_ptr<BattlePoint>>& BattlePoints() const { return battlePoints; }

    // ---- one place
    BattlePoint* GetBattlePoint(int index) const;
    BattlePoint* GetBattlePoint(vec3 globalPos) const;

    // ---- free places: nobody stands there, and nobody of our side needs them as its surroundings
    Points GetAvailableBattlePoints(float radiusFromMidPoint, bool checkObstacleDir = false) const;
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, const Points& forbidden) const;
    BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                       BattlePoint* include) const;
    /// In range of the pivot. On any side it looks as far as the summoner lets units go, whatever the radius.
    BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float radiusFromMidPoint, vec3 pivot,
                                               float radiusFromPivot, int dirRight, int dirUp,
                                               BattlePoint* include) const;
    BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float callerRadius,
                                                     float radiusFromMidPoint) const;

    // ---- the places round one, free or not
    Points GetSurroundBattlePoints(vec3 midPos, float radius) const;
    Points GetSurroundBattlePoints(const BattlePoint* midPoint) const;
    Points GetSurroundBattlePoints_Hex(const BattlePoint* midPoint, int height) const;
    Points GetSurroundBattlePoints_Novak(const BattlePoint* midPoint) const;
    Points GetSurroundBattlePoints_Summoner();
    Points GetSurroundBattlePointsPlus(const BattlePoint* midPoint, float radius) const;
    /// Four new ones for a character to have round itself.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

private:
    void Add(float x, float z);
    void AddRing(float ring);
    Points Candidates(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp, BattlePoint* include) const;

    std::vector<std::unique_ptr<BattlePoint>> battlePoints;
    std::unordered_map<int, BattlePoint*> byCell;  // without the summoner's own
};
