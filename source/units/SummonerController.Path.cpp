#include <algorithm>

#include "battlefield/EndPointController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "units/SummonerController.h"

// The summoner's path from point to point, and how long she stays at a point to fight.

namespace {
constexpr float PATH_POINT_ARRIVAL_RADIUS = 2.5f * Const::ColRadius;
constexpr float SPEED_CHANGE_SECONDS = 1;
}  // namespace

// ---- path

/// Appends points to the summoner's path, and sends her to the first point after the start.
void SummonerController::AssignPathPoints(const PathPoints& points) {
    if (!summoner || points.empty()) return;
    if (!summoner->moveToPointGo)
        summoner->moveToPointGo = Object::Create(summoner->ClassName() + "-MoveToPointGo", GameController::StageGo());
    summoner->CurTarget(summoner->moveToPointGo);
    summoner->encounterPoints.insert(summoner->encounterPoints.end(), points.begin(), points.end());
    // In an endless battle she does not walk: the enemies come to her.
    const int startIndex =
        SceneInfoController::isEndless() ? -1 : Helper::IndexOf(summoner->encounterPoints, StartPoint());
    summoner->HeadForPathPoint(startIndex + 1);
}

void SummonerController::HeadForPathPoint(int index) {
    encounterPointIndex = std::clamp(index, 0, static_cast<int>(encounterPoints.size()) - 1);
    moveToPointGo->Position(CurPathPoint()->position);
}

void SummonerController::AllowMove() {
    if (!summoner) return;
    summoner->CurrentState(State::WalkWithSummoner);
    summoner->CanMove(true);
}

/// Returns the last start point of the summoner's path. If none is marked as a start, returns the first point.
std::shared_ptr<PathPoint> SummonerController::StartPoint() {
    if (!summoner || summoner->encounterPoints.empty()) return nullptr;
    const PathPoints& points = summoner->encounterPoints;
    const auto start = std::find_if(points.rbegin(), points.rend(), [](const auto& point) {
        return point->pathPointType == PathPoint::PathPointType::Start;
    });
    return start == points.rend() ? points.front() : *start;
}

/// Returns a point of the path. The index is clamped to the ends. Returns null if there is no path.
std::shared_ptr<PathPoint> SummonerController::PathPointAt(int index) const {
    const int lastIndex = static_cast<int>(encounterPoints.size()) - 1;
    return lastIndex < 0 ? nullptr : encounterPoints[static_cast<std::size_t>(std::clamp(index, 0, lastIndex))];
}

std::shared_ptr<PathPoint> SummonerController::CurPathPoint() {
    return summoner ? summoner->PathPointAt(summoner->encounterPointIndex) : nullptr;
}
std::shared_ptr<PathPoint> SummonerController::GetEncounterPointPrev() {
    return summoner ? summoner->PathPointAt(summoner->encounterPointIndex - 1) : nullptr;
}
int SummonerController::CurPathPointIndex() { return summoner ? summoner->encounterPointIndex : 0; }

bool SummonerController::CanMoveForced() {
    return summoner && !summoner->isTeleporting && !summoner->life.isLevelUp && !summoner->isRevivingGhostUnit;
}

// ---- walking

bool SummonerController::SkipMove() {
    return GameController::AfterState(GameController::State::Start) || SceneInfoController::isEndless() ||
           !Permit::Allows(Permit::Action::Walk);
}

/// Called in each frame in which the summoner may walk. Moves her towards the next path point. When she arrives,
/// chooses the point after that, unless she has to stay and fight.
void SummonerController::WalkToPathPoint() {
    if (SkipMove() || isTeleporting || !moveToPointGo) return CanMove(false);
    RotateSummonWheel();
    if (CanMove() && CurTarget() && CanMoveWithAilment()) Move(CurTarget()->Position(), speed + modSpeed);
    HideShields();
    CurTarget(moveToPointGo);

    if (IsAt(moveToPointGo->Position(), PATH_POINT_ARRIVAL_RADIUS)) {
        EndStayIfSpawnsAreDefeated();
        if (!canStayInBattle()) return ChangeEncounterPoint();
    } else if (!_isSummoning && FollowersAreInSummonSlot() && GameController::GameStarted()) {
        const bool isFreeToWalk = CanMoveForced();
        return CanMove(isFreeToWalk);  // she walks in the next frame
    }
    CanMove(false);
}

/// Called when the summoner has reached a path point. Sends her to the next point, or teleports her. At the end of the
/// path the battle is won.
void SummonerController::ChangeEncounterPoint() {
    if (isTeleporting) return;
    const std::shared_ptr<PathPoint> point = CurPathPoint();
    if (point->pathPointType == PathPoint::PathPointType::End) {
        if (!GameController::GameStarted()) return;
        EndPointController::OnJor(/*summonerWalks=*/false);
        winSequence = Start(GameEnds());
        return;
    }
    if (modSpeed != point->speedAdd)
        Tween::Value(this, modSpeed, point->speedAdd, SPEED_CHANGE_SECONDS, [this](float value) { modSpeed = value; });
    if (!point->teleportTo.empty() && point->teleportDelay > 0) {
        Start(Teleport(point->teleportTo, point->teleportDelay));
        return;
    }
    if (!point->teleportTo.empty()) TeleportToPoint(point->teleportTo);
    HeadForPathPoint(encounterPointIndex + 1);
}

Sequence SummonerController::Teleport(std::string name, float delay) {
    Hold teleporting(this, isTeleporting);
    co_await Seconds(delay);
    TeleportToPoint(name);
}

/// Moves the summoner and her units to a path point at once.
void SummonerController::TeleportToPoint(const std::string& name) {
    const int index = Helper::IndexOf(encounterPoints, SceneInfoController::GetPathPointByName(name));
    if (index < 0) return;
    HeadForPathPoint(index);
    object->Position(moveToPointGo->Position());
    UpdateSortingOrder();
    GameController::CameraFocusTo(object->Position());
    for (PlayerController* unit : followers.All()) {
        const SummonSlot* slot = unit->AssignedSummonSlot();
        if (!slot) continue;
        unit->life.summonPos = slot->transform->Position();  // where a unit that is still being summoned will appear
        if (unit->Enabled()) unit->object->Position(unit->life.summonPos);
    }
}

// ---- staying to fight

/// Makes the summoner stay and fight until this condition is met.
void SummonerController::StayInBattle(const StayCondition& condition) {
    if (!summoner) return;
    summoner->stayCondition = condition;
    summoner->stayInBattleTimer = condition.stayTime;
    summoner->stayInBattleTriggers.clear();
    summoner->EndStayIfSpawnsAreDefeated();
    // The triggers for which she waits may have fired before she arrived.
    for (const std::string& firedTrigger : std::vector(PathPointController::FiredTriggers()))
        summoner->EndStayIfTriggersHaveFired(firedTrigger);
}

bool SummonerController::canStayInBattle() { return summoner && summoner->stayCondition; }

void SummonerController::EndStay() {
    stayCondition.reset();
    stayInBattleTriggers.clear();
}

/// Called when a trigger has fired or an enemy group has ended. Lets the summoner walk on if the condition for her stay
/// is now met.
void SummonerController::CheckCanStayInBattle(StayCondition::Mode mode, const std::string& trigger) {
    if (!summoner) return;
    if (mode == StayCondition::Mode::ByTime) summoner->UpdateStayTimer();
    if (mode == StayCondition::Mode::ByEnemySpawns) summoner->EndStayIfSpawnsAreDefeated();
    if (mode == StayCondition::Mode::ByTrigger) summoner->EndStayIfTriggersHaveFired(trigger);
}

void SummonerController::UpdateStayTimer() {
    if (!stayCondition || stayCondition->mode != StayCondition::Mode::ByTime) return;
    stayInBattleTimer -= Time::Delta();
    if (stayInBattleTimer <= 0) EndStay();
}

void SummonerController::EndStayIfSpawnsAreDefeated() {
    if (!stayCondition || stayCondition->mode != StayCondition::Mode::ByEnemySpawns) return;
    const std::vector<std::string>& defeatedSpawns = GameController::deadEnemySpawnRegistry();
    const auto isDefeated = [&defeatedSpawns](const std::string& spawn) {
        return Helper::Contains(defeatedSpawns, spawn);
    };
    if (std::ranges::all_of(stayCondition->affectedEnemySpawns, isDefeated)) EndStay();
}

/// Lets the summoner walk on when all triggers that she waits for have fired, in any order.
void SummonerController::EndStayIfTriggersHaveFired(const std::string& trigger) {
    if (!stayCondition || stayCondition->mode != StayCondition::Mode::ByTrigger ||
        !Helper::Contains(stayCondition->triggers, trigger))
        return;
    Helper::AddOnce(stayInBattleTriggers, trigger);
    if (stayInBattleTriggers.size() == stayCondition->triggers.size()) EndStay();
}
