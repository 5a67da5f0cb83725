#include <cmath>

#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {
constexpr float NEAR_ITS_SLOT = 2 * Const::ColRadius;
constexpr float TO_ITS_SLOT_FASTER = 3;
constexpr float SLOTS_MOVE = 30;  // at most, in units per second
constexpr float TAKEN_ALONG = 2;  // slots that move faster take the unit along; in units per second
constexpr float TURN_SECONDS_MIN = 3, TURN_SECONDS_MAX = 6;
}  // namespace

// ---- what each state does in a frame

void PlayerController::State_WalkWithSummoner() {
    if (IsDead() && IsGhost()) {
        ghostFollowers.Add(this);
        enabledFollowers.Remove(this);
    }
    if (!life.summonSlot) return;

    vec3 target = PlaceInFormation();
    if (SummonerController::IsEngaged()) {
        if (!IsGhost()) return;
        target = life.ghostMovePoint;
    } else if (!IsBattling() || !MobileAttack()) {
        CurTarget(life.summonSlot->transform);
    }

    // In a long frame the slots move further than that with the summoner.
    const bool hasArrived = IsAt(target, std::max(NEAR_ITS_SLOT, SLOTS_MOVE * Time::Delta()));
    CanMove(!hasArrived);
    if (hasArrived) {
        if (life.ailment.canMove) {
            life.inSummonSlot = true;
            life.isTakenAlong = AddMaths::GroundDistance(object->Position(), target) > TAKEN_ALONG * Time::Delta();
            GameController::AddToMovingSprites(CachedGroupSpriteController());
            object->Position(target);
        }
        if (IsGhost()) State_Any_Wander();
        return;
    }
    life.inSummonSlot = false;
    GameController::RemoveFromMovingSprite(CachedGroupSpriteController());
    if (CanMoveWithAilment())
        Move(target, speed + TO_ITS_SLOT_FASTER);
    else if (IsGhost())
        State_Any_Wander();
}

void PlayerController::State_Idle() {
    if (SummonerController::IsSummoning()) return CanMove(false);
    if (!IsSummoner() && !IsNPC() && !IsDead()) {
        ghostFollowers.Remove(this);
        enabledFollowers.Add(this);
    }
    StopBattleSequence();
    EnableMoveTargetSprite(life.queuedMove, life.queuedMove ? life.queuedMove->globalPos : vec3(0));
    CanMove(false);
    if (HaveSpaceToAttack() && HandlingMeleeEnemiesAreCleared())
        if (EnemyController* enemy = FindEnemy()) AddToHandlingEnemies(enemy);
    if (life.handlingEnemies.Empty()) State_Any_Wander();
}

void PlayerController::State_Any_Wander() {
    if (!SummonerController::IsEngaged()) return;
    if (!IsSummoner() && !SummonerController::EnemyIsNear_Move()) {
        CanMove(life.battlePoint && !IsAt(life.battlePoint->globalPos));
        if (CanMove()) {
            Face(life.battlePoint->globalPos);
            return Move(life.battlePoint->globalPos, speed);
        }
    }
    // A waiting unit turns around now and then.
    life.facingTimer += Time::Delta();
    if (life.facingTimer < life.randFacingTime) return;
    SetFacingScale(-CurrentDirection());
    life.randFacingTime = Chance::Between(TURN_SECONDS_MIN, TURN_SECONDS_MAX);
    life.facingTimer = 0;
}

void PlayerController::State_MoveToEnemy() {
    if (const EnemyController* enemy = CurEnemy()) Move(enemy->object->Position(), Dashes() ? dashSpeed : speed);
}

void PlayerController::State_MoveToMoveTarget() {
    ManuallyMoved(true);
    ClearHandlingEnemies();
    if (life.curTarget && !IsAt(life.curTarget->Position())) Move(life.curTarget->Position(), speed);
    if (moveToPointGo) EnableMoveTargetSprite(true, moveToPointGo->Position());
}

void PlayerController::State_MoveToBattlePoint() {
    if (IsDead() || !life.battlePoint) return;
    MoveToTarget(life.battlePoint->globalPos);
    if (IsAt(MoveToTarget()) || !CanMoveWithAilment()) return;
    Move(MoveToTarget(), Dashes() ? dashSpeed : speed);
}

bool PlayerController::IsIdle() const {
    return life.state == (IsDead() || IsGhost() ? State::WalkWithSummoner : State::Idle);
}

// ---- movement

void PlayerController::Move(vec3 point, float itsSpeed) {
    const vec3 here = object->Position(), way = Helper::yZeroed(point - here);
    const vec3 step = Helper::DirectionXZ(here, point) * Time::Delta() * itsSpeed;
    // Do not move beyond the point. Otherwise a fast unit would jump back and forth around it.
    UnitMove(glm::dot(step, step) < glm::dot(way, way) ? step : way);
}

void PlayerController::UnitMove(vec3 delta) {
    UpdateSortingOrder();
    object->Position(object->Position() + delta);
}

/// Whether the unit dashes now. It does so on the last part of the way to an enemy or to its place.
bool PlayerController::Dashes() const {
    if (dashSpeed <= 0 || !life.curTarget) return false;
    const BattlePoint* place = life.battlePoint;
    if (life.state == State::MoveToBattlePoint)
        return place && TargetIsInRange(place->globalPos, object->Position(), meleeDashRadius);
    const EnemyController* enemy = CurEnemy();
    if (life.state != State::MoveToEnemy || !enemy || meleeDashRadius <= visionRadius) return false;
    const bool isTarget = enemy->CurTarget() == object;
    return isTarget == (enemy->attackType == AttackType::Range) && EnemyIsInRange(enemy, meleeDashRadius);
}

void PlayerController::ResetSpeed() { speed = born.speed * life.moveSpeedMultiplier * life.buffMovementMultiplier; }

bool PlayerController::IsAt(vec3 point, float radius) const {
    return AddMaths::IsWithin2dEllipse(object->Position(), point, radius, radius, true);
}

// ---- facing

int PlayerController::CurrentDirection() const { return figure && figure->Scale().x < 0 ? 1 : -1; }

void PlayerController::CheckFacingScale() {
    if (!GameController::GameStarted()) return;
    switch (life.state) {
        case State::MoveToEnemy:
        case State::MoveToMoveTarget:
            if (life.curTarget) Face(life.curTarget->Position());
            break;
        case State::MoveToBattlePoint:
            if (!life.battlePoint && !life.curTarget) break;
            if (const vec3 goal = life.battlePoint ? life.battlePoint->globalPos : life.curTarget->Position();
                !IsAt(goal, NEAR_ITS_SLOT))
                Face(goal);
            break;
        case State::WalkWithSummoner: {
            if (!life.summonSlot) break;
            const vec3 goal = IsGhost() && SummonerController::IsEngaged() ? life.ghostMovePoint : PlaceInFormation();
            const PlayerController* summoner = SummonerController::summoner;
            if (!IsAt(goal, NEAR_ITS_SLOT))
                Face(goal);
            else if (!(IsBattling() && life.isRangeAttacking) && !IsGhost() && summoner->moveToPointGo)
                SetFacingScale(summoner->ViewDirection(summoner->moveToPointGo));
            break;
        }
        default:
            break;
    }
}

int PlayerController::ViewDirection(vec3 point) const { return point.x >= object->Position().x ? 1 : -1; }

int PlayerController::ViewDirectionUp(vec3 point) const {
    const float up = Helper::DirectionXZ(object->Position(), point).z;
    return (up > 0) - (up < 0);
}
