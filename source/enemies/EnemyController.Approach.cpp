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
    const bool wandersBeforeAttack = IsWanderSpawn();
    const bool canBeCalledEarly = wandersBeforeAttack && !life.spawn->cannotSkipDelay;
    if (!canBeCalledEarly) return;

    if (!life.waveLine) {
        const int groupSize = static_cast<int>(Comrades().size()) + 1;  // a larger group has a larger ring
        life.waveLine = WaveLineController::Spawn(life.spawn->assignedSpawnPos, groupSize);
        const bool isTutorialRunning = life.isInitEnemyWaveTut;
        if (life.waveLine && !isTutorialRunning) Start(InitEnemyWaveTut());  // lets the tutorial explain the ring
    }

    life.waveTimer += Time::Delta();  // seconds since the last segment was removed
    WaveLineController* ring = life.waveLine;
    if (!ring) return;  // all rings are in use
    const float secondsPerSegment = life.spawn->activeDelayTime / static_cast<float>(ring->LineSegment());
    if (life.waveTimer < secondsPerSegment) return;
    ring->DecrementCirclePoint();
    life.waveTimer = 0;
}

/// Called when the enemy has waited long enough with its group, and now attacks. If the enemy has hidden, it comes out.
void EnemyController::LeaveHiding() {
    // Remove the ring that has counted down to the attack. With taps on this ring, the player can call a group early.
    if (life.waveLine) onCountdownRingEnded();  // tells the tutorial
    RemoveCountdownRing();
    _wanderEnemies.Remove(this);  // the enemies whose rings the player can tap
    life.waveTimer = 0;

    // Some groups hide behind an object of the stage. A bush shakes when they come out, and other objects burst open.
    const std::string& hidingPlaceName = life.spawn->onSpawnEffect;
    const SceneAssetSpawn* hidingPlace = SceneInfoController::GetSceneAssetSpawn(hidingPlaceName);
    const bool isBush = hidingPlace && hidingPlace->assetName == "Bushes";
    if (isBush) BushesController::NudgeBushes(hidingPlace->name);
    if (hidingPlace) SceneAssetController::BurstPropAt(*hidingPlace);  // if it has a clip for this

    // Other enemies bring their own bush as a disguise. Show the enemy instead of this bush.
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

/// Called in every frame while the enemy has a target. There are three cases:
///
/// - Towers, and enemies that wait in a disguise, never walk. They attack when the target is in range.
/// - Other enemies walk in their disguise. They go to the target, and then come out of the disguise.
/// - All others go to the target, and then to the place from which they attack.
void EnemyController::Update_MoveToTarget_Main() {
    // Take one step, if `ApproachTarget` (called below) has allowed this in the previous frame.
    PlayerController* target = Target();
    if (target && CanMove()) Move(Destination(target));
    if (!target || MustGiveUp(target)) return ResetTarget();  // looks for another target

    // If the enemy has reserved a place next to the target, this place must be in range, otherwise the target itself.
    const vec3 aimPosition = life.targetSurroundPos ? life.targetSurroundPos->globalPos : target->object->Position();
    const bool isInAttackRange = TargetInRadius(aimPosition, ActiveAttackRadius());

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

    const bool usesMelee = attackType == AttackType::Melee || TargetInRadius(aimPosition, meleeRadius);
    const bool keepsTarget = ApproachTarget(target, aimPosition, usesMelee, isInAttackRange);
    const bool hasReachedTarget = keepsTarget && isInAttackRange;
    if (!hasReachedTarget) return;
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

/// Called when the target is in range. Chooses the place from which the enemy attacks, and sends the enemy there.
///
/// - In melee, this is the place that the enemy has reserved next to the target.
/// - To shoot, the enemy needs a place near the summoner, the player's main character.
void EnemyController::TakeAttackPosition(vec3 aimPosition, bool usesMelee) {
    if (usesMelee) {
        BattlePoint* placeNextToTarget = life.targetSurroundPos;
        if (!placeNextToTarget) return;  // the enemy still waits for a free place
        CurBattlePoint(placeNextToTarget);
    } else {
        // An enemy near the summoner keeps its present place if it can shoot at the target from there.
        const bool canKeepPlace =
            life.ownBattlePoint && SummonerController::InMoveRange(object->Position()) &&
            AddMaths::IsInRange(aimPosition, life.ownBattlePoint->globalPos, ActiveAttackRadius());
        if (!canKeepPlace) AssignCurBattlePoint();  // chooses another place
    }

    const bool hasPlace = life.ownBattlePoint != nullptr;  // the place that has been chosen above
    if (hasPlace)
        CurrentState(State::MoveToBattlePoint);
    else
        StartBattle();  // all places are taken, so the enemy shoots from where it stands
}

/// Returns the point to which the enemy walks. This is the place that it has reserved next to the target, or else the
/// target itself. But some groups walk in formation: their members stay beside the captain, the leader of the group.
vec3 EnemyController::Destination(const PlayerController* target) {
    if (life.targetSurroundPos) return life.targetSurroundPos->globalPos;
    const vec3 targetPosition = target->object->Position();

    // Only melee enemies whose group has come along a route can walk in formation. At the end of the route, the group
    // has got a new record. `prevEnemySpawn` is the old record, and null for all other groups. `Auto` means that the
    // members have kept their positions around the captain.
    const EnemySpawn* recordOnRoute = life.prevEnemySpawn.get();
    const bool hadFormationOnRoute = recordOnRoute && recordOnRoute->arrangement == EnemySpawn::Arrangement::Auto;
    if (attackType != AttackType::Melee || !hadFormationOnRoute) return targetPosition;

    // Enemies leave the formation near the summoner, the player's main character, and to attack her or an NPC.
    const bool walksAlone =
        target->IsSummoner() || target->IsNPC() || IsCaptain() || SummonerController::InVisionRange(object->Position());
    if (walksAlone) return targetPosition;

    // The others follow the captain until he has found a place to fight.
    const EnemyController* captain = Captain();
    const bool isCaptainInSameGroup = captain && captain->life.spawn && captain->life.spawn->id == life.spawn->id;
    if (!isCaptainInSameGroup) return targetPosition;
    const bool isCaptainWalking = !captain->IsDead() && !captain->IsBattling() && !captain->life.targetSurroundPos;
    if (!isCaptainWalking) return targetPosition;
    const vec3 offsetFromCaptain = OffsetPos();
    return captain->object->Position() + offsetFromCaptain;
}

/// Decides whether the enemy walks on towards its target in the next frame, and stores this with `CanMove`. For a melee
/// attack, also reserves a place next to the target. If all these places are taken, the enemy waits near the target.
/// Returns false if the enemy has changed its target or has blown itself up.
bool EnemyController::ApproachTarget(PlayerController* target, vec3 aimPosition, bool usesMelee, bool isInAttackRange) {
    const bool seesTarget = TargetInRadius(aimPosition, visionRadius);
    if (!seesTarget)
        TargetSurroundPos(nullptr);  // gives up the reserved place
    else if (usesMelee)
        GetTargetSurroundPos(target);  // reserves a place if one is free

    // With a place, the enemy walks until the target is in range. Shooters need no place. Disguised_Move groups, which
    // walk in a disguise, do not need one either, because they only come out of the disguise near the target.
    const bool needsPlace = usesMelee && !HasSpawnMode(EnemySpawnMode::Disguised_Move);
    const bool canApproach = life.targetSurroundPos || !needsPlace;
    if (canApproach) {
        CanMove(!isInAttackRange);
        return true;
    }

    // Some enemies never reserve a place, but blow themselves up near the target. Their death causes the explosion.
    if (isInAttackRange && blowsItselfUp) {
        DecrementHealth(enemyDetail.health, /*attacker=*/nullptr, /*isRangeAttack=*/true);
        return false;
    }

    // Here, the enemy still has no place. When it is near the target, it looks for another target every few seconds.
    if (isInAttackRange && Instant::FrameCountReached(FRAMES_BETWEEN_SEARCHES_IN_CROWD)) {
        FindTarget();
        if (life.curTarget != target->object) return false;
    }

    // Otherwise the enemy walks to the target and waits there. If the target goes away, the enemy soon follows.
    const bool isWaiting = life.inRangeCheck;
    CanMove(!isWaiting);
    if (isInAttackRange)
        life.inRangeCheck = true;  // the enemy waits from the next frame on
    else if (isWaiting && !life.isPursuitScheduled)
        Start(WaitThenRangeCheck(PURSUIT_DELAY_SECONDS));  // ends the wait after this delay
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
