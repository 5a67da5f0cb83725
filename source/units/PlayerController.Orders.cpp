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
constexpr float HOLD_POS_DURATION = 3;  // seconds after the walk
constexpr float TAKEN_RADIUS = 5;
}  // namespace

PlayerController* PlayerController::ChosenToMoveUnit() {
    const Intent& intent = Intent::Current();
    return intent.kind == Intent::Kind::Move ? intent.unit.Get() : nullptr;
}

void PlayerController::SetChosenToMoveUnit(PlayerController* unit) {
    if (!unit && ChosenToMoveUnit()) Intent::CancelAction();
    if (unit && unit->TakesOrders()) Intent::Current({.kind = Intent::Kind::Move, .unit = unit});
}

void PlayerController::ChosenToMoveTo(vec3 point) {
    PlayerController* unit = ChosenUnit();
    if (!unit || unit->life.isSwordPlaying || unit->life.isTurningToGhost) return;

    BattlePoint* place = GameController::GetNearestBattlePoint(point, SummonerController::MoveRangeRadius());
    if (!place) {
        constexpr const char* REASON = "No BattlePoint is found while moving unit. Something is wrong.";
        Log::Warning(REASON);  // this can happen when the summoner starts to walk at this moment
        return AnalyticsObserver::SendGAError(ErrorType::ERROR, REASON);
    }

    unit->PlaceMoveToPoint(place->globalPos);
    if (unit->life.isLevelUp || unit->life.isReviving || !unit->AbleToMove())
        unit->AddToChosenToMoveQueues(place);
    else
        unit->ChosenToMoveTo2(place);

    ChosenUnit(nullptr);
    unit->EnableMoveTargetSprite(true, place->globalPos);  // shown until the unit arrives
    GameController::NullifiedHitObj_Player();
    MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
}

void PlayerController::ChosenToMoveTo2(BattlePoint* battlePoint) {
    Helper::SetActive(hitEffect, false);
    PlaceMoveToPoint(battlePoint->globalPos);
    CurTarget(moveToPointGo);
    ForceStopMoveToTarget(false);
    StopBattleSequence();
    ClearSurroundPoints();
    CurBattlePoint(battlePoint);
    CurrentState(State::MoveToMoveTarget);
    for (EnemyController* enemy : EnemyController::activeEnemies.All())
        if (enemy->CurTarget() == object) enemy->ResetTarget();
    ClearHandlingEnemies();

    onSent(this);
}

bool PlayerController::HasChosenToMoveQueue() {
    BattlePoint* place = life.queuedMove;
    life.queuedMove = nullptr;
    if (place && place->occupier && place->occupier != object)  // another character has taken the place in the meantime
        place = GameController::GetNearestBattlePoint_CheckObstacle(place->globalPos, ANYWHERE,
                                                                    SummonerController::MoveRangeRadius());
    if (place) ChosenToMoveTo2(place);
    return place;
}

bool PlayerController::IsNearOtherFollowersMoveToPoint(vec3 point) {
    const PlayerController* chosen = ChosenUnit();
    for (const PlayerController* unit : enabledFollowers.All())
        if (unit != chosen && unit->IsMovingAway() && unit->moveToPointGo &&
            TargetIsInRange(unit->moveToPointGo->Position(), point, TAKEN_RADIUS))
            return true;
    return false;
}

void PlayerController::ManuallyMoved(bool moved) {
    if (life.manuallyMoved == moved) return;
    life.manuallyMoved = moved;
    if (!moved) return;
    life.manualMoveTimer = HOLD_POS_DURATION;
    if (SummonerController::PivotUnit() == this) SummonerController::PivotUnit(nullptr);
}

void PlayerController::ManualMoveTimer(float seconds) {
    if (!life.manuallyMoved) return;
    life.manualMoveTimer = seconds;
    if (seconds <= 0) ManuallyMoved(false);
}

void PlayerController::Reposition(SummonSlot* slot, bool directChangePos) {
    if (!AssignedSummonSlot()) return;  // the unit has been dismissed in the meantime
    const auto goTo = [directChangePos](PlayerController* unit, SummonSlot* itsSlot) {
        unit->AssignedSummonSlot(itsSlot);
        unit->CanMove(true);
        if (directChangePos && itsSlot) unit->object->Position(unit->PlaceInFormation());
    };
    if (slot->isTaken) {
        PlayerController* other = UnitWithSummonSlot(slot, this);
        if (!other) return;
        SummonSlot* mine = AssignedSummonSlot();
        AssignedSummonSlot(nullptr);
        goTo(other, mine);
    }
    goTo(this, slot);
}
