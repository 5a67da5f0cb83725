#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneAssetController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/WaveLineController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/draw/Animator.h"
#include "things/BushesController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

// How an enemy gets to a fight: from the end of its wait, past obstacles, to the point where it attacks.

namespace {
constexpr int FRAMES_BETWEEN_SEARCHES_IN_CROWD = 5 * 60;
constexpr float MAX_WANDER_PAUSE_SECONDS = 4;
constexpr float RANGE_RECHECK_SECONDS = 0.5f;
constexpr float ATTACK_RANGE_MARGIN = 5;  // a target this near to the edge of the attack range is not attacked

ObstacleController* UnbrokenObstacle() {
    ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && obstacle->Enabled() && obstacle->Health() > 0 ? obstacle : nullptr;
}
}  // namespace

bool EnemyController::HasObstacle() { return UnbrokenObstacle() != nullptr; }

// ---- waiting

/// Waits until the delay of the group is over or has been cancelled, then lets the group attack.
void EnemyController::Update_WaitThenFindTarget() {
    if (IsCaptain()) {
        // The countdown does not start before the group is visible.
        if (IsWanderSpawn() && !life.spawn->cannotSkipDelay && IsFadeOut()) return;
        UpdateCountdownRing();
    }
    life.waitTimer -= Time::Delta();
    if (life.isWakingUp) return;
    if (IsWanderSpawn() && life.spawn->canWanderAround) {
        life.wanderingTimer = std::min(life.wanderingTimer, MAX_WANDER_PAUSE_SECONDS);
        Update_Idle_Wandering();
    }
    MoveToMoveTarget();

    // The whole group waits as long as its captain.
    const bool waitsTogether =
        HasSpawnMode(EnemySpawnMode::Wander) && !life.spawn->activateSelfOnAssign && life.spawn->activeDelayTime > 0;
    if (waitsTogether) {
        const EnemyController* captain = Captain();
        if (captain && captain->life.state == State::WaitThenFindTarget) return;
    }
    if (life.waitTimer > 0 && !life.delayIsCancelled) return;
    LeaveHiding();
    FindTargetDelay();
}

/// Shows the ring that counts down the waiting time of the group, and removes one of its segments after the other.
void EnemyController::UpdateCountdownRing() {
    if (!IsWanderSpawn() || life.spawn->cannotSkipDelay) return;
    if (!life.waveLine) {
        life.waveLine =
            WaveLineController::Spawn(life.spawn->assignedSpawnPos, static_cast<int>(Comrades().size()) + 1);
        if (life.waveLine && !life.isInitEnemyWaveTut) Start(InitEnemyWaveTut());  // for the tutorial
    }
    life.waveTimer += Time::Delta();
    if (!life.waveLine ||
        life.waveTimer < life.spawn->activeDelayTime / static_cast<float>(life.waveLine->LineSegment()))
        return;
    life.waveLine->DecrementCirclePoint();
    life.waveTimer = 0;
}

/// Ends the wait: removes the countdown ring, and lets the enemy burst out of the prop or bush that hides it.
void EnemyController::LeaveHiding() {
    if (life.waveLine) onCountdownRingEnded();
    RemoveCountdownRing();
    _wanderEnemies.Remove(this);
    life.waveTimer = 0;
    const SceneAssetSpawn* prop = SceneInfoController::GetSceneAssetSpawn(life.spawn->onSpawnEffect);
    if (prop && prop->assetName == "Bushes") BushesController::NudgeBushes(prop->name);
    if (prop) SceneAssetController::BurstPropAt(*prop);
    if (components.bushDisguise) Helper::SetActive(components.bushDisguise->bushSprite(), false);
    Helper::SetActive(figure, true);
    ShowHealth();
}

// ---- moving to the target

/// Finds a target and goes to it. If an obstacle is in between, goes to the obstacle instead.
void EnemyController::Update_MoveToTarget() {
    const SummonerController* summoner = SummonerController::summoner;
    const vec3 here = object->Position();
    if (!summoner || summoner->CurrentHealth() <= 0 || IsDead()) {
        CanMove(false);
        IsBattling(false);
        CurTarget(nullptr);
        TargetSurroundPos(nullptr);
        return CurrentState(State::None);
    }
    const bool canAttackFollowers = life.curTarget == summoner->object && !PlayerController::enabledFollowers.Empty() &&
                                    SummonerController::InVisionRange(here);
    if (!life.curTarget || canAttackFollowers) FindTarget();
    if (IsAttackable() && !life.isActivated) CheckEnemyActivation();
    if (life.state != State::MoveToTarget) return;  // it must be activated first

    const ObstacleController* obstacle = UnbrokenObstacle();
    if (!IsTowering()) {
        const bool isBehindObstacle = obstacle && SummonerController::TargetIsAtObstacleDirection(here);
        if (isBehindObstacle) {
            CurTarget(nullptr);
            life.potentialTarget = nullptr;
            CanMove(false);
            return CurrentState(State::MoveToObstacle);
        }
        if (obstacle && life.targetSurroundPos &&
            !obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false))
            TargetSurroundPos(nullptr);
    }
    if (!life.curTarget)
        CanMove(false);
    else if (life.curTarget->tag == "Obstacle" && !obstacle)
        CurTarget(nullptr);
    else
        Update_MoveToTarget_Main();
}

/// Walks towards the target, and attacks when it is in range.
void EnemyController::Update_MoveToTarget_Main() {
    PlayerController* target = Target();
    if (target && CanMove()) Move(Destination(target));
    if (!target || MustGiveUp(target)) return ResetTarget();

    const vec3 aimPosition = life.targetSurroundPos ? life.targetSurroundPos->globalPos : target->object->Position();
    const bool isInAttackRange = TargetInRadius(aimPosition, ActiveAttackRadius());
    const bool walksInDisguise = IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised_Move);
    const bool neverWalks = IsTowering() || (IsHidden() && !walksInDisguise);
    if (neverWalks) {
        CanMove(false);
        if (!isInAttackRange)
            ResetTarget();
        else if (!IsBattling())
            StartBattle();
        return;
    }

    const bool usesMelee = attackType == AttackType::Melee || TargetInRadius(aimPosition, meleeRadius);
    if (!ApproachTarget(target, aimPosition, usesMelee, isInAttackRange) || !isInAttackRange) return;
    if (walksInDisguise)
        RevealDisguisedEnemy();
    else
        TakeAttackPosition(aimPosition, usesMelee);
}

/// Whether the target can no longer be attacked, or already fights enough other enemies.
bool EnemyController::MustGiveUp(const PlayerController* target) const {
    return !target->Enabled() || target->IsDead() || target->IsGhost() || target->IsMovingAway() ||
           (!target->IsSummoner() && target->DontHaveSpaceAndNotHandlingEnemy(this));
}

/// Reserves a battle point from which the enemy can attack, and goes there.
void EnemyController::TakeAttackPosition(vec3 aimPosition, bool usesMelee) {
    if (usesMelee) {
        if (!life.targetSurroundPos) return;
        CurBattlePoint(life.targetSurroundPos);
    } else if (!life.battlePoint || !SummonerController::InMoveRange(object->Position()) ||
               !AddMaths::IsInRange(aimPosition, life.battlePoint->globalPos, ActiveAttackRadius())) {
        AssignCurBattlePoint();
    }
    if (life.battlePoint)
        CurrentState(State::MoveToBattlePoint);
    else
        StartBattle();  // all points are taken: it shoots from where it stands
}

/// Returns the point to which the enemy walks: the battle point that it has reserved, its position in the group while
/// the summoner is far away, or else the target itself.
vec3 EnemyController::Destination(const PlayerController* target) {
    if (life.targetSurroundPos) return life.targetSurroundPos->globalPos;
    const vec3 targetPosition = target->object->Position();
    // Only groups that were converted from an automatically arranged group keep their formation.
    const bool keepsFormation = attackType == AttackType::Melee && !IsCaptain() && life.prevEnemySpawn &&
                                life.prevEnemySpawn->arrangement == EnemySpawn::Arrangement::Auto &&
                                !target->IsSummoner() && !target->IsNPC() &&
                                !SummonerController::InVisionRange(object->Position());
    const EnemyController* captain = keepsFormation ? Captain() : nullptr;
    if (!captain || captain->IsBattling() || captain->IsDead() || captain->life.targetSurroundPos ||
        !captain->life.spawn || captain->life.spawn->id != life.spawn->id)
        return targetPosition;
    return captain->object->Position() + OffsetPos();
}

/// Decides whether the enemy walks on, and reserves a battle point next to the target when it sees the target. Returns
/// false if the enemy has changed its target or has blown itself up.
bool EnemyController::ApproachTarget(PlayerController* target, vec3 aimPosition, bool usesMelee, bool isInAttackRange) {
    if (!TargetInRadius(aimPosition, visionRadius))
        TargetSurroundPos(nullptr);
    else if (usesMelee)
        GetTargetSurroundPos(target);

    if (HasSpawnMode(EnemySpawnMode::Disguised_Move) || life.targetSurroundPos || !usesMelee) {
        CanMove(!isInAttackRange);
        return true;
    }
    if (isInAttackRange && blowsItselfUp) {
        DecrementHealth(enemyDetail.health, /*attacker=*/nullptr, /*isRangeAttack=*/true);
        return false;
    }
    // No battle point is free. The enemy goes near the target and waits. From time to time it looks for another target.
    if (isInAttackRange && Instant::FrameCountReached(FRAMES_BETWEEN_SEARCHES_IN_CROWD)) {
        FindTarget();
        if (life.curTarget != target->object) return false;
    }
    CanMove(!life.inRangeCheck);
    if (isInAttackRange)
        life.inRangeCheck = true;
    else if (life.inRangeCheck && !life.isRangeCheckScheduled)
        Start(WaitThenRangeCheck(RANGE_RECHECK_SECONDS));
    return true;
}

/// Lets an enemy that has waited near its target follow the target again after a delay.
Sequence EnemyController::WaitThenRangeCheck(float delay) {
    Hold waiting(this, life.isRangeCheckScheduled);
    co_await Seconds(delay);
    life.inRangeCheck = false;
}

void EnemyController::Update_MoveToBattlePoint() {
    if (!life.battlePoint) return CurrentState(State::MoveToTarget);
    if (!InRangeWithCurBattlePoint())
        Move(life.battlePoint->globalPos);
    else if (!IsBattling())
        StartBattle();
}

// ---- retreat

/// Walks to the retreat point. The retreat skill listens to `onReachedRetreatPoint` and lets the enemy return after a
/// pause.
void EnemyController::Update_Retreat() {
    CanMove(!IsAt(life.retreatPoint));
    if (CanMove())
        Move(life.retreatPoint);
    else if (!life.isDelaying)
        onReachedRetreatPoint(life.retreatPoint);
}

// ---- obstacles that separate the two sides

/// Walks to a free battle point at the obstacle, or near the obstacle if none is free.
void EnemyController::Update_MoveToObstacle() {
    ObstacleController* obstacle = UnbrokenObstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    CurTarget(obstacle->object);
    if (!life.potentialTarget) life.potentialTarget = FindTargetAlgorithm();

    const vec3 here = object->Position();
    const bool isRanged = attackType == AttackType::Range;
    if (life.targetSurroundPos && !obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false))
        TargetSurroundPos(nullptr);
    if (!life.targetSurroundPos) {
        const vec3 searchCentre = life.potentialTarget ? life.potentialTarget->object->Position() : here;
        TargetSurroundPos(
            obstacle->GetNearestBattlePoint(searchCentre, /*forPlayerUnit=*/false,
                                            isRanged ? ObstacleController::Row::Back : ObstacleController::Row::Both));
    }

    const vec3 destination =
        life.targetSurroundPos ? life.targetSurroundPos->globalPos : obstacle->NearestSurroundMark(here)->Position();
    const float arrivalDistance = life.targetSurroundPos ? Const::ColRadius : visionRadius;
    CanMove(AddMaths::GroundDistance(here, destination) > arrivalDistance);
    if (CanMove())
        Move(destination);
    else
        CurrentState(isRanged ? State::FindTargetAtObstacle : State::WaitAtObstacle);
}

void EnemyController::Update_WaitAtObstacle() {
    if (!Instant::FrameCountReached(FRAMES_BETWEEN_TARGET_SEARCHES)) return;
    if (HasObstacle())
        life.potentialTarget = FindTargetAlgorithm();
    else
        CurrentState(State::MoveToTarget);
}

/// Lets a ranged enemy shoot over the obstacle. If its target is too far away, it goes to another battle point.
void EnemyController::Update_FindTargetAtObstacle() {
    const ObstacleController* obstacle = UnbrokenObstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    if (life.curTarget && obstacle->IsObstacle(life.curTarget)) CurTarget(nullptr);
    PlayerController* target = life.potentialTarget;
    if (!target) {
        life.potentialTarget = FindTargetAlgorithm();
        return;
    }
    if (TargetInRadius(target->object->Position(), ActiveAttackRadius() - ATTACK_RANGE_MARGIN)) {
        ChangeTarget(target);
        life.potentialTarget = nullptr;
        if (life.curTarget && !IsBattling()) StartBattle();
    } else {
        life.potentialTarget = nullptr;
        TargetSurroundPos(nullptr);
        CurrentState(State::MoveToObstacle);
    }
}
