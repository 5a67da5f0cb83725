#include <cmath>

#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {
constexpr float ARRIVAL_RADIUS = 2 * Const::ColRadius;
constexpr float CATCH_UP_EXTRA_SPEED = 3;
constexpr float MAX_SLOT_SPEED = 30;          // in world units per second
constexpr float MIN_CARRYING_SLOT_SPEED = 2;  // a slower slot counts as standing; in world units per second
constexpr float IDLE_TURN_SECONDS_MIN = 3, IDLE_TURN_SECONDS_MAX = 6;
}  // namespace

// ---- what each state does in a frame

/// Called in each frame while the unit follows the summoner. Moves it to its slot beside her and keeps it there. While
/// she has stopped to fight, only ghosts move: each to a place of its own.
void PlayerController::State_WalkWithSummoner() {
    if (IsDead() && IsGhost()) {
        ghostFollowers.Add(this);
        enabledFollowers.Remove(this);
    }
    if (!life.summonSlot) return;

    vec3 destination = FormationPosition();
    const bool isShootingOnTheWay = IsBattling() && MobileAttack();
    if (SummonerController::IsEngaged()) {
        if (!IsGhost()) return;
        destination = life.ghostMovePoint;
    } else if (!isShootingOnTheWay) {  // a unit that shoots keeps the enemy as its target
        CurTarget(life.summonSlot->transform);
    }

    // In a long frame the slot moves further than ARRIVAL_RADIUS with the summoner.
    const bool hasArrived = IsAt(destination, std::max(ARRIVAL_RADIUS, MAX_SLOT_SPEED * Time::Delta()));
    CanMove(!hasArrived);
    if (hasArrived) {
        if (life.ailment.canMove) {  // the unit moves along with its slot
            life.inSummonSlot = true;
            life.isCarriedBySlot =
                AddMaths::GroundDistance(object->Position(), destination) > MIN_CARRYING_SLOT_SPEED * Time::Delta();
            GameController::AddToMovingSprites(CachedGroupSpriteController());
            object->Position(destination);
        }
        if (IsGhost()) State_Any_Wander();
        return;
    }
    life.inSummonSlot = false;
    GameController::RemoveFromMovingSprite(CachedGroupSpriteController());
    if (CanMoveWithAilment())
        Move(destination, speed + CATCH_UP_EXTRA_SPEED);
    else if (IsGhost())
        State_Any_Wander();
}

/// Called in each frame while the unit stands and waits. Looks for an enemy, and adds it to the list of enemies that
/// the unit will fight.
void PlayerController::State_Idle() {
    if (SummonerController::IsSummoning()) return CanMove(false);

    const bool isLivingFollower = !IsSummoner() && !IsNPC() && !IsDead();
    if (isLivingFollower) {
        ghostFollowers.Remove(this);
        enabledFollowers.Add(this);
    }
    StopBattleSequence();

    // The player can send the unit to another place even while it is stunned. The unit then goes there later. Until
    // then, a mark shows its destination.
    const BattlePoint* laterDestination = life.queuedMovePoint;
    if (laterDestination)
        EnableMoveTargetSprite(true, laterDestination->globalPos);
    else
        EnableMoveTargetSprite(false);
    CanMove(false);

    // The unit looks for another enemy if its list is not full, and if no melee enemy has come to a place next to it.
    const bool canTakeOnEnemy = HaveSpaceToAttack() && HandlingMeleeEnemiesAreCleared();
    if (canTakeOnEnemy)
        if (EnemyController* enemy = FindEnemy()) AddToHandlingEnemies(enemy);

    const bool hasNobodyToFight = life.handlingEnemies.Empty();
    if (hasNobodyToFight) State_Any_Wander();  // walks back to its place, or turns around now and then
}

/// Called in each frame for a unit or ghost that waits and has no enemy to attack. During a fight, lets it turn around
/// now and then. If there is no enemy at all in the summoner's move range, the unit first walks back to its place.
void PlayerController::State_Any_Wander() {
    if (!SummonerController::IsEngaged()) return;
    if (!IsSummoner() && !SummonerController::EnemyIsNear_Move()) {
        const bool isAwayFromPlace = life.battlePoint && !IsAt(life.battlePoint->globalPos);
        CanMove(isAwayFromPlace);
        if (isAwayFromPlace) {
            Face(life.battlePoint->globalPos);
            return Move(life.battlePoint->globalPos, speed);
        }
    }
    life.facingTimer += Time::Delta();
    if (life.facingTimer < life.randFacingTime) return;
    SetFacingScale(-CurrentDirection());  // turns around
    life.randFacingTime = Chance::Between(IDLE_TURN_SECONDS_MIN, IDLE_TURN_SECONDS_MAX);
    life.facingTimer = 0;
}

void PlayerController::State_MoveToEnemy() {
    if (const EnemyController* enemy = CurEnemy()) Move(enemy->object->Position(), IsDashing() ? dashSpeed : speed);
}

/// Carries out a move order. Meanwhile the unit takes on no enemies.
void PlayerController::State_MoveToMoveTarget() {
    ManuallyMoved(true);
    ClearHandlingEnemies();
    if (life.curTarget && !IsAt(life.curTarget->Position())) Move(life.curTarget->Position(), speed);
    if (moveToPointGo) EnableMoveTargetSprite(true, moveToPointGo->Position());
}

/// Called in each frame while the unit walks to its place in the fight.
void PlayerController::State_MoveToBattlePoint() {
    if (IsDead() || !life.battlePoint) return;
    MoveToTarget(life.battlePoint->globalPos);
    if (IsAt(MoveToTarget()) || !CanMoveWithAilment()) return;
    Move(MoveToTarget(), IsDashing() ? dashSpeed : speed);
}

bool PlayerController::IsIdle() const {
    return life.state == (IsDead() || IsGhost() ? State::WalkWithSummoner : State::Idle);
}

// ---- movement

/// Moves the unit towards a point, as far as it gets in one frame.
void PlayerController::Move(vec3 point, float moveSpeed) {
    const vec3 unitPosition = object->Position(), toPoint = Helper::yZeroed(point - unitPosition);
    const vec3 frameStep = Helper::DirectionXZ(unitPosition, point) * Time::Delta() * moveSpeed;
    // Do not move beyond the point. Otherwise a fast unit would jump back and forth around it.
    UnitMove(glm::dot(frameStep, frameStep) < glm::dot(toPoint, toPoint) ? frameStep : toPoint);
}

void PlayerController::UnitMove(vec3 delta) {
    UpdateSortingOrder();
    object->Position(object->Position() + delta);
}

/// Whether the unit dashes now, which means that it moves with `dashSpeed`. Only some units can dash. They do so at the
/// end of their way, when the place or the enemy to which they walk is nearer than `meleeDashRadius`.
bool PlayerController::IsDashing() const {
    if (dashSpeed <= 0 || !life.curTarget) return false;  // a dash speed of 0: this unit never dashes

    // On the way to its place in the fight.
    const BattlePoint* place = life.battlePoint;
    if (life.state == State::MoveToBattlePoint)
        return place && TargetIsInRange(place->globalPos, object->Position(), meleeDashRadius);

    // On the way to an enemy. The unit may already stop at the distance `visionRadius`, and let the enemy come. So it
    // only dashes if the dash begins before that.
    const EnemyController* enemy = CurEnemy();
    if (life.state != State::MoveToEnemy || !enemy) return false;
    const float dashDistance = meleeDashRadius, stopDistance = visionRadius;
    if (dashDistance <= stopDistance) return false;

    // The unit hurries to a ranged enemy if this enemy shoots at it. A melee enemy that attacks the unit comes by
    // itself, so the unit only hurries to the other ones.
    const bool attacksThisUnit = enemy->CurTarget() == object;
    const bool isWorthDash = enemy->attackType == AttackType::Range ? attacksThisUnit : !attacksThisUnit;
    return isWorthDash && EnemyIsInRange(enemy, dashDistance);
}

void PlayerController::RecalculateSpeed() {
    speed = initialValues.speed * life.moveSpeedMultiplier * life.buffMovementMultiplier;
}

bool PlayerController::IsAt(vec3 point, float radius) const {
    return AddMaths::IsWithin2dEllipse(object->Position(), point, radius, radius, /*isOnGround=*/true);
}

// ---- facing

/// Returns 1 for right and -1 for left. Figures are drawn facing left, and are mirrored to face right.
int PlayerController::CurrentDirection() const { return figure && figure->Scale().x < 0 ? 1 : -1; }

/// Turns the unit to its destination. A unit that has reached its slot beside the summoner looks where she is going.
void PlayerController::CheckFacingScale() {
    if (!GameController::GameStarted()) return;
    switch (life.state) {
        case State::MoveToEnemy:
        case State::MoveToMoveTarget:
            if (life.curTarget) Face(life.curTarget->Position());
            break;

        case State::MoveToBattlePoint: {
            if (!life.battlePoint && !life.curTarget) break;
            const vec3 destination = life.battlePoint ? life.battlePoint->globalPos : life.curTarget->Position();
            if (!IsAt(destination, ARRIVAL_RADIUS)) Face(destination);
            break;
        }

        case State::WalkWithSummoner: {
            if (!life.summonSlot) break;
            const bool isGhostInFight = IsGhost() && SummonerController::IsEngaged();
            const vec3 destination = isGhostInFight ? life.ghostMovePoint : FormationPosition();
            const PlayerController* summoner = SummonerController::summoner;
            const bool isShooting = IsBattling() && life.isRangeAttacking;
            if (!IsAt(destination, ARRIVAL_RADIUS)) {
                Face(destination);
            } else if (!isShooting && !IsGhost() && summoner->moveToPointGo) {
                // The unit has arrived, and looks to where the summoner is going.
                SetFacingScale(summoner->ViewDirection(summoner->moveToPointGo));
            }
            break;
        }

        default:
            break;
    }
}

int PlayerController::ViewDirection(vec3 point) const { return point.x >= object->Position().x ? 1 : -1; }

int PlayerController::ViewDirectionUp(vec3 point) const {
    const float upwards = Helper::DirectionXZ(object->Position(), point).z;
    return (upwards > 0) - (upwards < 0);
}
