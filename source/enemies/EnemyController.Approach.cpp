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

// How an enemy gets to a fight: from the wait with its group, past obstacles, to the point where it attacks.

namespace {
constexpr int FRAMES_BETWEEN_SEARCHES_IN_CROWD = 5 * 60;
constexpr float MAX_WANDER_PAUSE_SECONDS = 4;
constexpr float PURSUIT_DELAY_SECONDS = 0.5f;  // until an enemy follows a target that walks away
constexpr float ATTACK_RANGE_MARGIN = 5;       // a target beyond an obstacle must be this far inside the range

/// Returns the obstacle that blocks the summoner's way, or null.
ObstacleController* UnbrokenObstacle() {
    ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && obstacle->Enabled() && obstacle->Health() > 0 ? obstacle : nullptr;
}
}  // namespace

/// Whether an obstacle blocks the summoner's way.
bool EnemyController::HasObstacle() { return UnbrokenObstacle() != nullptr; }

// ---- waiting

/// Called in every frame while the enemy waits with its group. Lets the enemy attack when the group's delay is over or
/// has been cancelled.
void EnemyController::Update_WaitThenFindTarget() {
    // `IsWanderSpawn` is true for groups with the spawn mode Wander, and for Fade_In groups that behave like them as
    // soon as they are visible.
    if (IsCaptain()) {
        const bool showsCountdownRing = IsWanderSpawn() && !life.spawn->cannotSkipDelay;
        // Despite its name, `IsFadeOut` means that the enemy is still fading in. The countdown starts afterwards.
        if (showsCountdownRing && IsFadeOut()) return;
        UpdateCountdownRing();
    }
    life.waitTimer -= Time::Delta();
    if (life.isWakingUp) return;  // the clip in which it wakes up must end first
    if (IsWanderSpawn() && life.spawn->canWanderAround) {
        // An enemy that is about to attack moves more often than an idle one.
        life.wanderingTimer = std::min(life.wanderingTimer, MAX_WANDER_PAUSE_SECONDS);
        Update_Idle_Wandering();
    }
    MoveToMoveTarget();

    // If a trigger has started the countdown of a Wander group, no member attacks before the captain. Groups with
    // `activateSelfOnAssign` wait for no trigger.
    const bool isReleasedByTrigger = HasSpawnMode(EnemySpawnMode::Wander) && !life.spawn->activateSelfOnAssign;
    const bool waitsForCaptain = isReleasedByTrigger && life.spawn->activeDelayTime > 0;
    if (waitsForCaptain) {
        const EnemyController* captain = Captain();
        const bool isCaptainWaiting = captain && captain->life.state == State::WaitThenFindTarget;
        if (isCaptainWaiting) return;
    }
    const bool isDelayOver = life.waitTimer <= 0 || life.delayIsCancelled;
    if (!isDelayOver) return;
    LeaveHiding();
    FindTargetDelay();  // looks for a target; the captain's comrades follow one after another
}

/// Shows the ring that counts down until the group attacks, and removes one of its segments after the other. Groups
/// that the player cannot call early have no ring.
void EnemyController::UpdateCountdownRing() {
    const bool canBeCalledEarly = IsWanderSpawn() && !life.spawn->cannotSkipDelay;
    if (!canBeCalledEarly) return;
    if (!life.waveLine) {
        const int groupSize = static_cast<int>(Comrades().size()) + 1;  // a larger group has a larger ring
        life.waveLine = WaveLineController::Spawn(life.spawn->assignedSpawnPos, groupSize);
        const bool hasTutorialBegun = life.isInitEnemyWaveTut;
        if (life.waveLine && !hasTutorialBegun) Start(InitEnemyWaveTut());  // lets the tutorial explain the ring
    }
    life.waveTimer += Time::Delta();  // seconds since the last segment was removed
    WaveLineController* ring = life.waveLine;
    if (!ring) return;  // all rings are in use
    const float secondsPerSegment = life.spawn->activeDelayTime / static_cast<float>(ring->LineSegment());
    if (life.waveTimer < secondsPerSegment) return;
    ring->DecrementCirclePoint();
    life.waveTimer = 0;
}

/// Ends the wait: removes the countdown ring, and lets the enemy come out of the prop or bush that hides it.
void EnemyController::LeaveHiding() {
    if (life.waveLine) onCountdownRingEnded();  // tells the tutorial
    RemoveCountdownRing();
    _wanderEnemies.Remove(this);  // the player can no longer call the group early
    life.waveTimer = 0;

    const std::string& hidingPropName = life.spawn->onSpawnEffect;
    const SceneAssetSpawn* hidingProp = SceneInfoController::GetSceneAssetSpawn(hidingPropName);
    const bool isBush = hidingProp && hidingProp->assetName == "Bushes";
    if (isBush) BushesController::NudgeBushes(hidingProp->name);     // shakes the bush
    if (hidingProp) SceneAssetController::BurstPropAt(*hidingProp);  // if the prop has a clip for this

    // Shows the enemy instead of its own bush.
    if (components.bushDisguise) Helper::SetActive(components.bushDisguise->bushSprite(), false);
    Helper::SetActive(figure, true);
    ShowHealth();
}

// ---- moving to the target

/// Called in every frame while the enemy is on its way to a fight. Finds a target and goes to it, or to the obstacle in
/// between.
void EnemyController::Update_MoveToTarget() {
    const SummonerController* summoner = SummonerController::summoner;
    const vec3 here = object->Position();
    const bool isFightOver = !summoner || summoner->CurrentHealth() <= 0 || IsDead();
    if (isFightOver) {
        CanMove(false);
        IsBattling(false);
        CurTarget(nullptr);
        TargetSurroundPos(nullptr);
        return CurrentState(State::None);
    }
    // Near the summoner, an enemy that attacks her looks for one of her followers instead.
    const bool canAttackFollowers = life.curTarget == summoner->object && !PlayerController::enabledFollowers.Empty() &&
                                    SummonerController::InVisionRange(here);
    if (!life.curTarget || canAttackFollowers) FindTarget();
    if (IsAttackable() && !life.isActivated) CheckEnemyActivation();
    if (life.state != State::MoveToTarget) return;  // its activation clip or a spell comes first

    const ObstacleController* obstacle = UnbrokenObstacle();
    if (!IsTowering()) {
        const bool isBehindObstacle = obstacle && SummonerController::TargetIsAtObstacleDirection(here);
        if (isBehindObstacle) {
            CurTarget(nullptr);
            life.potentialTarget = nullptr;
            CanMove(false);
            return CurrentState(State::MoveToObstacle);
        }
        // Releases the battle point next to the target, unless it belongs to the obstacle.
        if (obstacle && life.targetSurroundPos &&
            !obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false))
            TargetSurroundPos(nullptr);
    }
    const bool isObstacleBroken = life.curTarget && life.curTarget->tag == "Obstacle" && !obstacle;
    if (!life.curTarget)
        CanMove(false);
    else if (isObstacleBroken)
        CurTarget(nullptr);
    else
        Update_MoveToTarget_Main();
}

/// Walks towards the target, and attacks when the target is in range.
void EnemyController::Update_MoveToTarget_Main() {
    PlayerController* target = Target();
    if (target && CanMove()) Move(Destination(target));       // the previous frame has set `CanMove`
    if (!target || MustGiveUp(target)) return ResetTarget();  // looks for another target

    // The battle point that the enemy has reserved next to the target, or else the target itself.
    const vec3 aimPosition = life.targetSurroundPos ? life.targetSurroundPos->globalPos : target->object->Position();
    const bool isInAttackRange = TargetInRadius(aimPosition, ActiveAttackRadius());

    // Towers and most hidden enemies attack from where they stand.
    const bool isInDisguise = IsHidden();
    const bool walksInDisguise = isInDisguise && HasSpawnMode(EnemySpawnMode::Disguised_Move);
    const bool neverWalks = (isInDisguise && !walksInDisguise) || IsTowering();
    if (neverWalks) {
        CanMove(false);
        if (!isInAttackRange)
            ResetTarget();
        else if (!IsBattling())
            StartBattle();
        return;
    }

    // All others approach the target first.
    const bool usesMelee = attackType == AttackType::Melee || TargetInRadius(aimPosition, meleeRadius);
    const bool keepsTarget = ApproachTarget(target, aimPosition, usesMelee, isInAttackRange);  // also sets `CanMove`
    if (!keepsTarget || !isInAttackRange) return;
    if (walksInDisguise)
        RevealDisguisedEnemy();
    else
        TakeAttackPosition(aimPosition, usesMelee);
}

/// Whether the target can no longer be attacked, has been sent away by the player, or already fights enough other
/// enemies.
bool EnemyController::MustGiveUp(const PlayerController* target) const {
    return !target->Enabled() || target->IsDead() || target->IsGhost() || target->IsMovingAway() ||
           (!target->IsSummoner() && target->DontHaveSpaceAndNotHandlingEnemy(this));
}

/// Sends the enemy to the battle point from which it will attack (`ownBattlePoint`).
void EnemyController::TakeAttackPosition(vec3 aimPosition, bool usesMelee) {
    if (usesMelee) {
        if (!life.targetSurroundPos) return;
        CurBattlePoint(life.targetSurroundPos);  // the point that it has reserved next to the target
    } else {
        const bool canShootFromOwnPoint =
            life.ownBattlePoint && SummonerController::InMoveRange(object->Position()) &&
            AddMaths::IsInRange(aimPosition, life.ownBattlePoint->globalPos, ActiveAttackRadius());
        if (!canShootFromOwnPoint) AssignCurBattlePoint();  // reserves another point near the summoner
    }
    if (life.ownBattlePoint)
        CurrentState(State::MoveToBattlePoint);
    else
        StartBattle();  // no point is free, so the enemy shoots from where it stands
}

/// Returns the point to which the enemy walks: its battle point next to the target, the target itself, or its place in
/// the formation around the captain.
vec3 EnemyController::Destination(const PlayerController* target) {
    if (life.targetSurroundPos) return life.targetSurroundPos->globalPos;
    const vec3 targetPosition = target->object->Position();

    // Melee enemies that have come along a route keep their formation until they are near the summoner.
    const EnemySpawn* groupOnRoute = life.prevEnemySpawn.get();  // null if the enemy has always been in one group
    const bool wasInCircleFormation = groupOnRoute && groupOnRoute->arrangement == EnemySpawn::Arrangement::Auto;
    const bool goesStraightToTarget = target->IsSummoner() || target->IsNPC();
    const bool mayFollowCaptain = attackType == AttackType::Melee && wasInCircleFormation && !goesStraightToTarget &&
                                  !IsCaptain() && !SummonerController::InVisionRange(object->Position());
    if (!mayFollowCaptain) return targetPosition;

    const EnemyController* captain = Captain();
    const bool isCaptainInSameGroup = captain && captain->life.spawn && captain->life.spawn->id == life.spawn->id;
    if (!isCaptainInSameGroup) return targetPosition;
    const bool isCaptainWalking = !captain->IsDead() && !captain->IsBattling() && !captain->life.targetSurroundPos;
    return isCaptainWalking ? captain->object->Position() + OffsetPos() : targetPosition;
}

/// Decides whether the enemy walks on, and reserves a battle point next to the target for a melee attack. Returns false
/// if the enemy has changed its target or has blown itself up.
bool EnemyController::ApproachTarget(PlayerController* target, vec3 aimPosition, bool usesMelee, bool isInAttackRange) {
    const bool seesTarget = TargetInRadius(aimPosition, visionRadius);
    if (!seesTarget)
        TargetSurroundPos(nullptr);  // releases the battle point
    else if (usesMelee)
        GetTargetSurroundPos(target);  // reserves a battle point, if one is free

    // A Disguised_Move group also walks up to a target without a free battle point, to drop its disguise there.
    const bool needsBattlePoint = usesMelee && !HasSpawnMode(EnemySpawnMode::Disguised_Move);
    const bool hasPlaceToAttack = life.targetSurroundPos || !needsBattlePoint;
    if (hasPlaceToAttack) {
        CanMove(!isInAttackRange);  // walks until the target is in range
        return true;
    }
    if (isInAttackRange && blowsItselfUp) {
        // The death of the enemy causes the explosion.
        DecrementHealth(enemyDetail.health, /*attacker=*/nullptr, /*isRangeAttack=*/true);
        return false;
    }

    // Without a battle point, the enemy sometimes looks for another target.
    if (isInAttackRange && Instant::FrameCountReached(FRAMES_BETWEEN_SEARCHES_IN_CROWD)) {
        FindTarget();
        if (life.curTarget != target->object) return false;
    }
    // Otherwise the enemy waits near the target. If the target goes away, the enemy soon follows.
    bool& isWaiting = life.inRangeCheck;
    CanMove(!isWaiting);
    if (isInAttackRange)
        isWaiting = true;
    else if (isWaiting && !life.isPursuitScheduled)
        Start(WaitThenRangeCheck(PURSUIT_DELAY_SECONDS));  // sets `inRangeCheck` to false
    return true;
}

/// Lets an enemy that has waited near its target follow the target again after a delay.
Sequence EnemyController::WaitThenRangeCheck(float delay) {
    Hold waiting(this, life.isPursuitScheduled);
    co_await Seconds(delay);
    life.inRangeCheck = false;
}

void EnemyController::Update_MoveToBattlePoint() {
    if (!life.ownBattlePoint) return CurrentState(State::MoveToTarget);
    if (!InRangeWithCurBattlePoint())
        Move(life.ownBattlePoint->globalPos);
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

/// Called in every frame while the enemy walks to the obstacle that separates it from the summoner. Goes to a free
/// battle point at the obstacle, or near the obstacle if none is free.
void EnemyController::Update_MoveToObstacle() {
    ObstacleController* obstacle = UnbrokenObstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    CurTarget(obstacle->object);
    // The target beyond the obstacle, which the enemy attacks later.
    if (!life.potentialTarget) life.potentialTarget = FindTargetAlgorithm();

    const vec3 here = object->Position();
    const bool isRanged = attackType == AttackType::Range;
    // Releases the battle point that the enemy has reserved, unless this point belongs to the obstacle.
    if (life.targetSurroundPos && !obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false))
        TargetSurroundPos(nullptr);
    if (!life.targetSurroundPos) {
        const vec3 searchCentre = life.potentialTarget ? life.potentialTarget->object->Position() : here;
        // There are two rows of points. Ranged enemies leave the front row to the others.
        const auto allowedRows = isRanged ? ObstacleController::Row::Back : ObstacleController::Row::Both;
        TargetSurroundPos(obstacle->GetNearestBattlePoint(searchCentre, /*forPlayerUnit=*/false, allowedRows));
    }

    // If no battle point is free, the enemy walks towards the obstacle until the obstacle is in sight.
    const vec3 destination =
        life.targetSurroundPos ? life.targetSurroundPos->globalPos : obstacle->NearestSurroundMark(here)->Position();
    const float arrivalDistance = life.targetSurroundPos ? Const::ColRadius : visionRadius;
    CanMove(AddMaths::GroundDistance(here, destination) > arrivalDistance);
    if (CanMove())
        Move(destination);
    else  // only ranged enemies can attack across the obstacle
        CurrentState(isRanged ? State::FindTargetAtObstacle : State::WaitAtObstacle);
}

void EnemyController::Update_WaitAtObstacle() {
    if (!Instant::FrameCountReached(FRAMES_BETWEEN_TARGET_SEARCHES)) return;
    if (HasObstacle())
        life.potentialTarget = FindTargetAlgorithm();
    else
        CurrentState(State::MoveToTarget);
}

/// Called in every frame while a ranged enemy stands at the obstacle and does not fight yet. Lets the enemy shoot over
/// the obstacle at a target on the other side. If the target is too far away, the enemy goes to another battle point.
void EnemyController::Update_FindTargetAtObstacle() {
    const ObstacleController* obstacle = UnbrokenObstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    // On its way here, the enemy had the obstacle itself as its target.
    if (life.curTarget && obstacle->IsObstacle(life.curTarget)) CurTarget(nullptr);
    PlayerController* target = life.potentialTarget;
    if (!target) {
        life.potentialTarget = FindTargetAlgorithm();
        return;
    }
    const bool canShootAtTarget =
        TargetInRadius(target->object->Position(), ActiveAttackRadius() - ATTACK_RANGE_MARGIN);
    if (canShootAtTarget) {
        ChangeTarget(target);  // can fail; then the next frame looks for another target
        life.potentialTarget = nullptr;
        if (life.curTarget && !IsBattling()) StartBattle();
    } else {
        life.potentialTarget = nullptr;
        TargetSurroundPos(nullptr);  // releases the present battle point
        CurrentState(State::MoveToObstacle);
    }
}
