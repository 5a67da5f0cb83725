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
constexpr float ARRIVES_WITHIN = 2.5f * Const::ColRadius;
constexpr float CHANGES_SPEED_SECONDS = 1;
}  // namespace

// ---- path

void SummonerController::AssignPathPoints(const PathPoints& points) {
    if (!summoner || points.empty()) return;
    if (!summoner->moveToPointGo)
        summoner->moveToPointGo = Object::Create(summoner->ClassName() + "-MoveToPointGo", GameController::StageGo());
    summoner->CurTarget(summoner->moveToPointGo);
    summoner->encounterPoints.insert(summoner->encounterPoints.end(), points.begin(), points.end());
    // In an endless battle she does not walk: the enemies come to her.
    const int start = SceneInfoController::isEndless() ? -1 : Helper::IndexOf(summoner->encounterPoints, StartPoint());
    summoner->GoTo(start + 1);
}

void SummonerController::GoTo(int index) {
    encounterPointIndex = std::clamp(index, 0, static_cast<int>(encounterPoints.size()) - 1);
    moveToPointGo->Position(CurPathPoint()->position);
}

void SummonerController::AllowMove() {
    if (!summoner) return;
    summoner->CurrentState(State::WalkWithSummoner);
    summoner->CanMove(true);
}

std::shared_ptr<PathPoint> SummonerController::StartPoint() {
    if (!summoner || summoner->encounterPoints.empty()) return nullptr;
    const PathPoints& points = summoner->encounterPoints;
    const auto start = std::find_if(points.rbegin(), points.rend(), [](const auto& point) {
        return point->pathPointType == PathPoint::PathPointType::Start;
    });
    return start == points.rend() ? points.front() : *start;
}

/// Returns a point of the path. The index is clamped to the ends. Returns null if there is no path.
std::shared_ptr<PathPoint> SummonerController::PointAt(int index) const {
    const int last = static_cast<int>(encounterPoints.size()) - 1;
    return last < 0 ? nullptr : encounterPoints[static_cast<std::size_t>(std::clamp(index, 0, last))];
}

std::shared_ptr<PathPoint> SummonerController::CurPathPoint() {
    return summoner ? summoner->PointAt(summoner->encounterPointIndex) : nullptr;
}
std::shared_ptr<PathPoint> SummonerController::GetEncounterPointPrev() {
    return summoner ? summoner->PointAt(summoner->encounterPointIndex - 1) : nullptr;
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

void SummonerController::Walk() {
    if (SkipMove() || isTeleporting || !moveToPointGo) return CanMove(false);
    RotateSummonWheel();
    if (CanMove() && CurTarget() && CanMoveWithAilment()) Move(CurTarget()->Position(), speed + modSpeed);
    HideShields();
    CurTarget(moveToPointGo);

    if (IsAt(moveToPointGo->Position(), ARRIVES_WITHIN)) {
        CheckStaySpawns();
        if (!canStayInBattle()) return ChangeEncounterPoint();
    } else if (!_isSummoning && FollowersAreInSummonSlot() && GameController::GameStarted()) {
        return CanMove(CanMoveForced());
    }
    CanMove(false);
}

void SummonerController::ChangeEncounterPoint() {
    if (isTeleporting) return;
    const std::shared_ptr<PathPoint> point = CurPathPoint();
    if (point->pathPointType == PathPoint::PathPointType::End) {
        if (!GameController::GameStarted()) return;
        EndPointController::OnJor(false);
        victory = Start(GameEnds());
        return;
    }
    if (modSpeed != point->speedAdd)
        Tween::Value(this, modSpeed, point->speedAdd, CHANGES_SPEED_SECONDS, [this](float value) { modSpeed = value; });
    if (!point->teleportTo.empty() && point->teleportDelay > 0) {
        Start(Teleport(point->teleportTo, point->teleportDelay));
        return;
    }
    if (!point->teleportTo.empty()) TeleportToPoint(point->teleportTo);
    GoTo(encounterPointIndex + 1);
}

Sequence SummonerController::Teleport(std::string name, float delay) {
    Hold teleporting(this, isTeleporting);
    co_await Seconds(delay);
    TeleportToPoint(name);
}

void SummonerController::TeleportToPoint(const std::string& name) {
    const int index = Helper::IndexOf(encounterPoints, SceneInfoController::GetPathPointByName(name));
    if (index < 0) return;
    GoTo(index);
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

void SummonerController::StayInBattle(const StayCondition& condition) {
    if (!summoner) return;
    summoner->stay = condition;
    summoner->stayInBattleTimer = condition.stayTime;
    summoner->stayInBattleTriggers.clear();
    summoner->CheckStaySpawns();
    // The triggers for which she waits may have fired before she arrived.
    for (const std::string& fired : std::vector(PathPointController::FiredTriggers()))
        summoner->CheckStayTrigger(fired);
}

bool SummonerController::canStayInBattle() { return summoner && summoner->stay; }

void SummonerController::EndStay() {
    stay.reset();
    stayInBattleTriggers.clear();
}

void SummonerController::CheckCanStayInBattle(StayCondition::Mode mode, const std::string& trigger) {
    if (!summoner) return;
    if (mode == StayCondition::Mode::ByTime) summoner->CheckStayTime();
    if (mode == StayCondition::Mode::ByEnemySpawns) summoner->CheckStaySpawns();
    if (mode == StayCondition::Mode::ByTrigger) summoner->CheckStayTrigger(trigger);
}

void SummonerController::CheckStayTime() {
    if (!stay || stay->mode != StayCondition::Mode::ByTime) return;
    stayInBattleTimer -= Time::Delta();
    if (stayInBattleTimer <= 0) EndStay();
}

void SummonerController::CheckStaySpawns() {
    if (!stay || stay->mode != StayCondition::Mode::ByEnemySpawns) return;
    const std::vector<std::string>& defeated = GameController::deadEnemySpawnRegistry();
    const auto isDefeated = [&defeated](const std::string& spawn) { return Helper::Contains(defeated, spawn); };
    if (std::ranges::all_of(stay->affectedEnemySpawns, isDefeated)) EndStay();
}

/// Ends the stay when all its triggers have fired, in any order.
void SummonerController::CheckStayTrigger(const std::string& trigger) {
    if (!stay || stay->mode != StayCondition::Mode::ByTrigger || !Helper::Contains(stay->triggers, trigger)) return;
    Helper::AddOnce(stayInBattleTriggers, trigger);
    if (stayInBattleTriggers.size() == stay->triggers.size()) EndStay();
}
