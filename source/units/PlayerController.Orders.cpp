#include "units/PlayerController.h"
#include "battlefield/AnalyticsObserver.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

namespace {
constexpr float HOLD_POSITION_SECONDS = 3;  // after the walk
constexpr float OCCUPIED_DESTINATION_RADIUS = 5;
}  // namespace

/// Returns the unit that the player is dragging to a new place, or null.
PlayerController* PlayerController::ChosenToMoveUnit() {
    const Intent& intent = Intent::Current();
    return intent.kind == Intent::Kind::Move ? intent.unit.Get() : nullptr;
}

/// Called when the player begins to drag this unit to a new place. Null ends the drag.
void PlayerController::SetChosenToMoveUnit(PlayerController* unit) {
    if (!unit && ChosenToMoveUnit()) Intent::CancelAction();
    if (unit && unit->CanTakeOrders()) Intent::Current({.kind = Intent::Kind::Move, .unit = unit});
}

/// Sends the selected unit to the free place nearest to a point. If the unit is busy, it goes there later. It ignores
/// the order while it draws its weapon, puts it away, or turns into a ghost.
void PlayerController::ChosenToMoveTo(vec3 point) {
    PlayerController* unit = ChosenUnit();
    if (!unit || unit->life.isSwordPlaying || unit->life.isTurningToGhost) return;

    BattlePoint* battlePoint = GameController::GetNearestBattlePoint(point, SummonerController::MoveRangeRadius());
    if (!battlePoint) {
        constexpr const char* NO_POINT_MESSAGE = "No BattlePoint is found while moving unit. Something is wrong.";
        Log::Warning(NO_POINT_MESSAGE);  // this can happen when the summoner starts to walk at this moment
        return AnalyticsObserver::SendGAError(ErrorType::ERROR, NO_POINT_MESSAGE);
    }

    unit->SetMoveToPoint(battlePoint->globalPos);  // moves the invisible object that marks the unit's destination
    const bool isBusy = unit->life.isLevelUp || unit->life.isReviving || !unit->AbleToMove();
    if (isBusy)
        unit->AddToChosenToMoveQueues(battlePoint);  // it goes later
    else
        unit->ChosenToMoveTo2(battlePoint);  // it goes now

    ChosenUnit(nullptr);                                         // the unit no longer waits for orders
    unit->EnableMoveTargetSprite(true, battlePoint->globalPos);  // shown until the unit arrives
    GameController::NullifiedHitObj_Player();                    // closes the unit's info bar
    MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
}

/// Sends the unit to a place. The unit leaves its fight, and its attackers choose new targets.
void PlayerController::ChosenToMoveTo2(BattlePoint* battlePoint) {
    Helper::SetActive(hitEffect, false);
    SetMoveToPoint(battlePoint->globalPos);
    CurTarget(moveToPointGo);      // the invisible object that marks this place
    ForceStopMoveToTarget(false);  // the order is not cancelled

    StopBattleSequence();
    ClearSurroundPoints();
    CurBattlePoint(battlePoint);
    CurrentState(State::MoveToMoveTarget);

    for (EnemyController* enemy : EnemyController::activeEnemies.All())
        if (enemy->CurTarget() == object) enemy->ResetTarget();
    ClearHandlingEnemies();

    onUnitSent(this);
}

/// Carries out the move order that the player has given while the unit was busy. Returns false if there is no such
/// order, or no free place. The name of this function is misleading.
bool PlayerController::HasChosenToMoveQueue() {
    BattlePoint* destination = life.queuedMovePoint;  // null if no order is waiting
    life.queuedMovePoint = nullptr;                   // the order no longer waits

    const Object* occupier = destination ? destination->occupier.Get() : nullptr;
    const bool isTakenByOther = occupier && occupier != object;
    if (isTakenByOther) {
        // The unit goes to the nearest free place instead. If an obstacle blocks the summoner's way, the place must be
        // on her side of the obstacle. It may be near the obstacle or far away from it.
        destination = GameController::GetNearestBattlePoint_CheckObstacle(
            destination->globalPos, /*maxObstacleDistance=*/UNLIMITED_RADIUS,
            /*maxSummonerDistance=*/SummonerController::MoveRangeRadius());
    }

    if (destination) ChosenToMoveTo2(destination);  // the unit sets out
    return destination;
}

/// Whether a follower other than the selected one is on its way to this point, or to a point close to it.
bool PlayerController::IsNearOtherFollowersMoveToPoint(vec3 point) {
    const PlayerController* chosenUnit = ChosenUnit();
    for (const PlayerController* unit : enabledFollowers.All())
        if (unit != chosenUnit && unit->IsMovingAway() && unit->moveToPointGo &&
            TargetIsInRange(unit->moveToPointGo->Position(), point, OCCUPIED_DESTINATION_RADIUS))
            return true;
    return false;
}

/// Called with `true` while the unit carries out a move order, and with `false` when the unit no longer has to hold its
/// new position.
void PlayerController::ManuallyMoved(bool moved) {
    if (life.manuallyMoved == moved) return;
    life.manuallyMoved = moved;
    if (!moved) return;
    life.manualMoveTimer = HOLD_POSITION_SECONDS;  // counts down after the walk
    // Waiting units spread out around one of them, the pivot unit. When that unit leaves, another one is chosen later.
    if (SummonerController::PivotUnit() == this) SummonerController::PivotUnit(nullptr);
}

void PlayerController::ManualMoveTimer(float seconds) {
    if (!life.manuallyMoved) return;
    life.manualMoveTimer = seconds;
    if (seconds <= 0) ManuallyMoved(false);
}

/// Gives the unit another slot beside the summoner. If that slot is taken, the two units change places. With
/// `moveInstantly`, units do not walk to their new slots, but appear there.
void PlayerController::Reposition(SummonSlot* slot, bool moveInstantly) {
    if (!AssignedSummonSlot()) return;  // the unit has been dismissed

    const auto assignSlot = [moveInstantly](PlayerController* unit, SummonSlot* newSlot) {
        unit->AssignedSummonSlot(newSlot);
        unit->CanMove(true);
        if (moveInstantly && newSlot) unit->object->Position(unit->FormationPosition());
    };

    if (slot->isTaken) {
        PlayerController* otherUnit = UnitWithSummonSlot(slot, /*except=*/this);
        if (!otherUnit) return;  // ghosts, for example, keep their slots
        SummonSlot* ownSlot = AssignedSummonSlot();
        AssignedSummonSlot(nullptr);  // frees the slot for the other unit
        assignSlot(otherUnit, ownSlot);
    }
    assignSlot(this, slot);
}
