#include "battlefield/PathPointController.h"

#include <algorithm>

#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(PathPointController);

namespace {

/// So near to a point the summoner has reached it.
constexpr float ARRIVAL = 3;
/// The camera's way to her before something points at her.
constexpr float FOCUS_TIME = 1.2f;

}  // namespace

Registry<PathPointController> PathPointController::pathPoints;

void PathPointController::OnCreated() { pathPoints.Join(this); }

void PathPointController::OnDestroyed() {
    pathPoints.Clear();
    triggerLists.clear();
    usedEnemySpawns.clear();
}

// ---- the way

std::vector<PathPointController*> PathPointController::PathPoints() { return pathPoints.List(); }

PathPointController* PathPointController::GetNearestPathPoint(vec3 position) {
    const auto points = PathPoints();
    const auto nearest = std::ranges::min_element(points, {}, [&](const PathPointController* point) {
        return AddMaths::GroundDistance(point->object->Position(), position);
    });
    return nearest == points.end() ? nullptr : *nearest;
}

PathPointController* PathPointController::GetPathPointByName(const std::string& name) {
    for (PathPointController* point : pathPoints.All())
        if (point->pathPointDetail && point->pathPointDetail->name == name) return point;
    return nullptr;
}

void PathPointController::CheckImpact(vec3 summonerPosition) {
    if (!GameController::GameStarted()) return;
    const auto& way = SceneInfoController::GetPathPoints();
    const int current = SummonerController::CurPathPointIndex();
    if (current < 0 || current >= static_cast<int>(way.size())) return;
    // The summoner also counts the points that only bend her way, and these are not here.
    for (PathPointController* point : pathPoints.All())
        if (point->pathPointDetail == way[current]) return point->CheckArrival(summonerPosition);
}

void PathPointController::CheckArrival(vec3 summonerPosition) {
    using Type = PathPoint::PathPointType;
    const PathPoint& point = *pathPointDetail;
    if (activated || point.pathPointType == Type::Start || point.pathPointType == Type::PathSmooth) return;
    if (AddMaths::GroundDistance(point.position, summonerPosition) > ARRIVAL) return;

    activated = true;
    if (point.stayInBattleCond.mode != PathPoint::StayInBattleCondition::Mode::None)
        SummonerController::StayInBattle(point.stayInBattleCond);
    ReinitiateAnimTrigger();
    InitiateTriggerEvent(point.name);
    CheckTutorial_0(point.tutorial0);
}

// ---- pointing tutorials

void PathPointController::CheckTutorial_0(Tut0Type type) {
    PathPointController* first = pathPoints.First();
    if (first && type != Tut0Type::None) first->Start(first->ShowTutorial_0(type));
}

Sequence PathPointController::ShowTutorial_0(Tut0Type type) {
    if (const SummonerController* summoner = SummonerController::summoner) {
        const vec3 position = summoner->object->Position();
        if (!GameController::IsCameraFocused(position, vec2(0))) {
            GameController::CameraFocusTo(position);
            co_await Seconds(FOCUS_TIME);
        }
    }
    Tut0Controller::InitTut(type);
    if (type == Tut0Type::PointAtMapPan && Tut0Controller::CanOpen()) GameController::AllowCameraMove(true);
}

void PathPointController::CheckTutorial_2(Tut2Type type) {
    if (type != Tut2Type::None) Tut2Controller::InitTut(type);
}

void PathPointController::CheckTutorial_4(Tut4Type type) {
    if (type != Tut4Type::None) Tut4Controller::InitTut(type);
}
