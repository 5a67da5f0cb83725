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

/// Called once, before the battle. Gives the summoner her path, and sends her to the first point after the start.
void SummonerController::AssignPathPoints(const PathPoints& points) {
    if (!summoner || points.empty()) return;
    // An invisible object marks her destination.
    if (!summoner->moveToPointGo)
        summoner->moveToPointGo =
            Object::Create(summoner->ClassName() + "-MoveToPointGo", /*parent=*/GameController::StageGo());
    summoner->CurTarget(summoner->moveToPointGo);
    summoner->encounterPoints.insert(summoner->encounterPoints.end(), points.begin(), points.end());
    // In an endless battle she never walks. Her destination is then just the first point of the path.
    const int destinationIndex =
        SceneInfoController::isEndless() ? 0 : Helper::IndexOf(summoner->encounterPoints, StartPoint()) + 1;
    summoner->HeadForPathPoint(destinationIndex);
}

/// Makes this point of the path the summoner's destination.
void SummonerController::HeadForPathPoint(int index) {
    encounterPointIndex = std::clamp(index, 0, static_cast<int>(encounterPoints.size()) - 1);
    moveToPointGo->Position(CurPathPoint()->position);
}

void SummonerController::AllowMove() {
    if (!summoner) return;
    summoner->CurrentState(State::WalkWithSummoner);
    summoner->CanMove(true);
}

/// Returns the point where the summoner starts. If no point is marked as the start, returns the first one of the path.
std::shared_ptr<PathPoint> SummonerController::StartPoint() {
    if (!summoner || summoner->encounterPoints.empty()) return nullptr;
    const PathPoints& points = summoner->encounterPoints;
    // Normally only one point is marked. If there are several, the last one counts.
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

/// Whether the battle does not let the summoner walk now, for example because a lesson holds her back.
bool SummonerController::SkipMove() {
    return GameController::AfterState(GameController::State::Start) || SceneInfoController::isEndless() ||
           !Permit::Allows(Permit::Action::Walk);
}

/// Called in each frame while the summoner walks, or waits until she can walk on. First she takes the step that the
/// previous frame has prepared. Then the function prepares her next step.
void SummonerController::WalkToPathPoint() {
    const bool mustStandStill = SkipMove() || isTeleporting || !moveToPointGo;
    if (mustStandStill) return CanMove(false);

    // The step. The previous frame has decided whether she can move, and towards which target.
    RotateSummonWheel();  // turns the circle of places where her followers walk
    if (CanMove() && CurTarget() && CanMoveWithAilment()) Move(CurTarget()->Position(), speed + modSpeed);

    // The next step leads to the next point of her path.
    HideShields();  // her shields are only visible in a fight
    CurTarget(moveToPointGo);

    // When she has arrived there, she stays if she has to fight.
    const bool hasArrived = IsAt(moveToPointGo->Position(), PATH_POINT_ARRIVAL_RADIUS);
    if (hasArrived) {
        EndStayIfSpawnsAreDefeated();
        const bool mustStay = canStayInBattle();
        if (mustStay) return CanMove(false);
        return ChangeEncounterPoint();  // sends her to the point after that; at the last point she wins the battle
    }

    // On the way she waits until all followers are in their places around her.
    const bool isEverybodyReady = !_isSummoning && FollowersAreInSummonSlot() && GameController::GameStarted();
    const bool isFreeToWalk = CanMoveForced();
    CanMove(isEverybodyReady && isFreeToWalk);
}

/// Called when the summoner has reached a path point. Sends her to the next point, or teleports her to another one. At
/// the end of the path the battle is won.
void SummonerController::ChangeEncounterPoint() {
    if (isTeleporting) return;
    const std::shared_ptr<PathPoint> point = CurPathPoint();
    if (point->pathPointType == PathPoint::PathPointType::End) {
        if (!GameController::GameStarted()) return;  // the battle cannot be won before it has started
        // The mark at the end of the path is only shown while she walks. Now she has stopped.
        EndPointController::OnJor(/*summonerWalks=*/false);
        winSequence = Start(GameEnds());
        return;
    }
    if (modSpeed != point->speedAdd)
        Tween::Value(this, modSpeed, point->speedAdd, SPEED_CHANGE_SECONDS, [this](float value) { modSpeed = value; });
    const bool hasTeleport = !point->teleportTo.empty();  // the name of the path point where she appears
    if (hasTeleport && point->teleportDelay > 0) {
        Start(Teleport(point->teleportTo, point->teleportDelay));  // after the delay she walks on from there
        return;
    }
    if (hasTeleport) TeleportToPoint(point->teleportTo);  // changes `encounterPointIndex`
    HeadForPathPoint(encounterPointIndex + 1);
}

/// Waits, then moves the summoner and her units to a path point.
Sequence SummonerController::Teleport(std::string name, float delay) {
    Hold teleporting(this, isTeleporting);  // isTeleporting is true until this sequence ends
    co_await Seconds(delay);
    TeleportToPoint(name);
}

/// Moves the summoner and her units to a path point at once.
void SummonerController::TeleportToPoint(const std::string& name) {
    const int index = Helper::IndexOf(encounterPoints, SceneInfoController::GetPathPointByName(name));
    if (index < 0) return;
    HeadForPathPoint(index);  // moves `moveToPointGo` to this point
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

/// Makes the summoner stay and fight until this condition is met. She can wait for some time, for triggers, or until
/// groups of enemies have been defeated.
void SummonerController::StayInBattle(const StayCondition& condition) {
    if (!summoner) return;
    summoner->stayCondition = condition;
    summoner->stayInBattleTimer = condition.stayTime;
    summoner->stayInBattleTriggers.clear();
    summoner->EndStayIfSpawnsAreDefeated();
    // Triggers that fired before she arrived count, too.
    const std::vector<std::string> earlierTriggers = PathPointController::FiredTriggers();
    for (const std::string& trigger : earlierTriggers) summoner->EndStayIfTriggersHaveFired(trigger);
}

bool SummonerController::canStayInBattle() { return summoner && summoner->stayCondition; }

void SummonerController::EndStay() {
    stayCondition.reset();
    stayInBattleTriggers.clear();
}

/// Called with ByTrigger when `trigger` has fired, and with ByEnemySpawns when an enemy group has been defeated. Lets
/// the summoner walk on if she has been waiting for this.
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

/// Lets the summoner walk on if she has been waiting for groups of enemies, and all of them have been defeated.
void SummonerController::EndStayIfSpawnsAreDefeated() {
    if (!stayCondition || stayCondition->mode != StayCondition::Mode::ByEnemySpawns) return;
    const std::vector<std::string>& defeatedSpawns = GameController::deadEnemySpawnRegistry();
    const auto isDefeated = [&defeatedSpawns](const std::string& spawn) {
        return Helper::Contains(defeatedSpawns, spawn);
    };
    if (std::ranges::all_of(stayCondition->affectedEnemySpawns, isDefeated)) EndStay();
}

/// Called when this trigger has fired. Lets the summoner walk on when all triggers that she waits for have fired, in
/// any order.
void SummonerController::EndStayIfTriggersHaveFired(const std::string& trigger) {
    const bool waitsForTriggers = stayCondition && stayCondition->mode == StayCondition::Mode::ByTrigger;
    if (!waitsForTriggers || !Helper::Contains(stayCondition->triggers, trigger)) return;
    Helper::AddOnce(stayInBattleTriggers, trigger);
    if (stayInBattleTriggers.size() == stayCondition->triggers.size()) EndStay();
}
