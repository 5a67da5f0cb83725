#include "battlefield/PathPointController.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(PathPointController);

namespace {

/// The distance at which the summoner has reached a point.
constexpr float ARRIVAL_DISTANCE = 3;

}  // namespace

void PathPointController::OnCreated() { pathPoints.Add(this); }

void PathPointController::OnDestroyed() {
    pathPoints.Clear();
    triggerLists.clear();
    usedEnemySpawns.clear();
}

// ---- path

std::vector<PathPointController*> PathPointController::PathPoints() { return pathPoints.List(); }

PathPointController* PathPointController::GetNearestPathPoint(vec3 position) {
    return Helper::Nearest<PathPointController>(pathPoints.All(), position);
}

PathPointController* PathPointController::GetPathPointByName(const std::string& name) {
    for (PathPointController* point : pathPoints.All())
        if (point->pathPointDetail && point->pathPointDetail->name == name) return point;
    return nullptr;
}

/// Called in every frame. If the summoner has reached her next point (the "impact"), fires that point's trigger.
void PathPointController::CheckImpact(vec3 summonerPosition) {
    if (!GameController::GameStarted()) return;
    const auto& path = SceneInfoController::GetPathPoints();
    const int nextPointIndex = SummonerController::CurPathPointIndex();  // of the point to which she walks
    if (nextPointIndex < 0 || nextPointIndex >= static_cast<int>(path.size())) return;
    // `path` also contains points that only bend the path and fire no trigger. These are missing in `pathPoints`.
    for (PathPointController* point : pathPoints.All())
        if (point->pathPointDetail == path[nextPointIndex]) return point->CheckArrival(summonerPosition);
}

/// Fires this point's trigger if the summoner has reached the point. At some points she then stays to fight.
void PathPointController::CheckArrival(vec3 summonerPosition) {
    using Type = PathPoint::PathPointType;
    const PathPoint& point = *pathPointDetail;
    const bool hasTrigger = point.pathPointType != Type::Start && point.pathPointType != Type::PathSmooth;
    if (activated || !hasTrigger) return;
    if (AddMaths::GroundDistance(point.position, summonerPosition) > ARRIVAL_DISTANCE) return;

    activated = true;
    if (point.stayInBattleCond.mode != PathPoint::StayInBattleCondition::Mode::None)
        SummonerController::StayInBattle(point.stayInBattleCond);
    ReinitiateAnimTrigger();  // tries again to start scripted events that could not start earlier
    InitiateTriggerEvent(point.name);
    const Tut0Type explanation = point.tutorial0;  // what the tutorial explains to the player at this point
    if (explanation != Tut0Type::None) onExplanationRequested(explanation);
}
