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

// The way to a fight: from the end of a wait, past obstacles, to the place where the first attack starts.

namespace {
constexpr int LOSES_PATIENCE_EVERY = 5 * 60;      // frames between two searches while no place is free
constexpr float RESTLESS_FOR = 4;                 // longest pause in seconds between the walks of a waiting enemy
constexpr float CHECKS_RANGE_AGAIN_AFTER = 0.5f;  // seconds
constexpr float WELL_IN_RANGE = 5;                // distance inside the attack range

ObstacleController* Obstacle() {
    ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && obstacle->Enabled() && obstacle->Health() > 0 ? obstacle : nullptr;
}
}  // namespace

bool EnemyController::HasObstacle() { return Obstacle() != nullptr; }

// ---- waiting

void EnemyController::Update_WaitThenFindTarget() {
    if (IsCaptain()) {
        if (IsWanderSpawn() && !life.spawn->cannotSkipDelay && IsFadeOut()) return;
        ShowWaveLine();
    }
    life.waitTimer -= Time::Delta();
    if (life.isWakingUp) return;
    if (IsWanderSpawn() && life.spawn->canWanderAround) {
        life.wanderingTimer = std::min(life.wanderingTimer, RESTLESS_FOR);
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
    ComeOut();
    FindTargetDelay();
}

void EnemyController::ShowWaveLine() {
    if (!IsWanderSpawn() || life.spawn->cannotSkipDelay) return;
    if (!life.waveLine) {
        life.waveLine =
            WaveLineController::Spawn(life.spawn->assignedSpawnPos, static_cast<int>(Comrades().size()) + 1);
        if (life.waveLine && !life.isInitEnemyWaveTut) Start(InitEnemyWaveTut());
    }
    life.waveTimer += Time::Delta();
    if (!life.waveLine ||
        life.waveTimer < life.spawn->activeDelayTime / static_cast<float>(life.waveLine->LineSegment()))
        return;
    life.waveLine->DecrementCirclePoint();
    life.waveTimer = 0;
}

void EnemyController::ComeOut() {
    if (life.waveLine) onWaveCame();
    RemoveWaveLine();
    _wanderEnemies.Remove(this);
    life.waveTimer = 0;
    const SceneAssetSpawn* prop = SceneInfoController::GetSceneAssetSpawn(life.spawn->onSpawnEffect);
    if (prop && prop->assetName == "Bushes") BushesController::NudgeBushes(prop->name);
    if (prop) SceneAssetController::BurstPropAt(*prop);
    if (parts.bush) Helper::SetActive(parts.bush->bushSprite(), false);
    Helper::SetActive(figure, true);
    ShowHealth();
}

// ---- moving to the target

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
    const bool hasBetterToDo = life.curTarget == summoner->object && !PlayerController::enabledFollowers.Empty() &&
                               SummonerController::InVisionRange(here);
    if (!life.curTarget || hasBetterToDo) FindTarget();
    if (IsAttackable() && !life.isActivated) CheckEnemyActivation();
    if (life.state != State::MoveToTarget) return;  // it must be activated first

    const ObstacleController* obstacle = Obstacle();
    if (!IsTowering()) {
        if (obstacle && SummonerController::TargetIsAtObstacleDirection(here)) {
            CurTarget(nullptr);
            life.potentialTarget = nullptr;
            CanMove(false);
            return CurrentState(State::MoveToObstacle);
        }
        if (obstacle && life.targetSurroundPos && !obstacle->HasSuchBattlePoint(life.targetSurroundPos, false))
            TargetSurroundPos(nullptr);
    }
    if (!life.curTarget)
        CanMove(false);
    else if (life.curTarget->tag == "Obstacle" && !obstacle)
        CurTarget(nullptr);
    else
        Update_MoveToTarget_Main();
}

void EnemyController::Update_MoveToTarget_Main() {
    PlayerController* target = Target();
    if (target && CanMove()) Move(WayPoint(target));
    if (!target || IsLost(target)) return ResetTarget();

    const vec3 aim = life.targetSurroundPos ? life.targetSurroundPos->globalPos : target->object->Position();
    const bool isInReach = TargetInRadius(aim, ActiveAttackRadius());
    const bool creeps = IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised_Move);  // walks in its disguise
    const bool neverWalks = IsTowering() || (IsHidden() && !creeps);
    if (neverWalks) {
        CanMove(false);
        if (!isInReach)
            ResetTarget();
        else if (!IsBattling())
            StartBattle();
        return;
    }

    const bool strikes = attackType == AttackType::Melee || TargetInRadius(aim, meleeRadius);
    if (!CloseIn(target, aim, strikes, isInReach) || !isInReach) return;
    if (creeps)
        RevealDisguisedEnemy();
    else
        TakePlace(aim, strikes);
}

/// Whether the target can no longer be attacked, or already fights enough other enemies.
bool EnemyController::IsLost(const PlayerController* target) const {
    return !target->Enabled() || target->IsDead() || target->IsGhost() || target->IsMovingAway() ||
           (!target->IsSummoner() && target->DontHaveSpaceAndNotHandlingEnemy(this));
}

/// Takes a place from which the enemy can attack, and goes there.
void EnemyController::TakePlace(vec3 aim, bool strikes) {
    if (strikes) {
        if (!life.targetSurroundPos) return;
        CurBattlePoint(life.targetSurroundPos);
    } else if (!life.battlePoint || !SummonerController::InMoveRange(object->Position()) ||
               !AddMaths::IsInRange(aim, life.battlePoint->globalPos, ActiveAttackRadius())) {
        AssignCurBattlePoint();
    }
    if (life.battlePoint)
        CurrentState(State::MoveToBattlePoint);
    else
        StartBattle();  // all places are taken: it shoots from where it stands
}

/// Returns where the enemy walks: to its place at the target, or in formation behind the captain while the summoner is
/// far away.
vec3 EnemyController::WayPoint(const PlayerController* target) {
    if (life.targetSurroundPos) return life.targetSurroundPos->globalPos;
    const vec3 there = target->object->Position();
    const bool keepsFormation = attackType == AttackType::Melee && !IsCaptain() && life.prevEnemySpawn &&
                                life.prevEnemySpawn->arrangement == EnemySpawn::Arrangement::Auto &&
                                !target->IsSummoner() && !target->IsNPC() &&
                                !SummonerController::InVisionRange(object->Position());
    const EnemyController* captain = keepsFormation ? Captain() : nullptr;
    if (!captain || captain->IsBattling() || captain->IsDead() || captain->life.targetSurroundPos ||
        !captain->life.spawn || captain->life.spawn->id != life.spawn->id)
        return there;
    return captain->object->Position() + OffsetPos();
}

/// Approaches the target, and takes a place next to it once the target is in sight. Returns false if the enemy has
/// changed its target or has blown itself up.
bool EnemyController::CloseIn(PlayerController* target, vec3 aim, bool strikes, bool isInReach) {
    if (!TargetInRadius(aim, visionRadius))
        TargetSurroundPos(nullptr);
    else if (strikes)
        GetTargetSurroundPos(target);

    if (HasSpawnMode(EnemySpawnMode::Disguised_Move) || life.targetSurroundPos || !strikes) {
        CanMove(!isInReach);
        return true;
    }
    if (isInReach && blowsItselfUp) {
        DecrementHealth(enemyDetail.health, nullptr, true);
        return false;
    }
    // Without a free place the enemy comes near and waits for one. Now and then it looks for another target.
    if (isInReach && Instant::FrameCountReached(LOSES_PATIENCE_EVERY)) {
        FindTarget();
        if (life.curTarget != target->object) return false;
    }
    CanMove(!life.inRangeCheck);
    if (isInReach)
        life.inRangeCheck = true;
    else if (life.inRangeCheck && !life.isWaitThenRangeCheck)
        Start(WaitThenRangeCheck(CHECKS_RANGE_AGAIN_AFTER));
    return true;
}

Sequence EnemyController::WaitThenRangeCheck(float wait) {
    Hold waiting(this, life.isWaitThenRangeCheck);
    co_await Seconds(wait);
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

void EnemyController::Update_Retreat() {
    CanMove(!IsAt(life.retreatPoint));
    if (CanMove())
        Move(life.retreatPoint);
    else if (!life.isDelaying)
        onRetreated(life.retreatPoint);
}

// ---- obstacles that separate the two sides

void EnemyController::Update_MoveToObstacle() {
    ObstacleController* obstacle = Obstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    CurTarget(obstacle->object);
    if (!life.potentialTarget) life.potentialTarget = FindTargetAlgorithm();

    const vec3 here = object->Position();
    const bool shoots = attackType == AttackType::Range;
    if (life.targetSurroundPos && !obstacle->HasSuchBattlePoint(life.targetSurroundPos, false))
        TargetSurroundPos(nullptr);
    if (!life.targetSurroundPos) {
        const vec3 from = life.potentialTarget ? life.potentialTarget->object->Position() : here;
        TargetSurroundPos(obstacle->GetNearestBattlePoint(
            from, false, shoots ? ObstacleController::Row::Back : ObstacleController::Row::Both));
    }

    const vec3 there =
        life.targetSurroundPos ? life.targetSurroundPos->globalPos : obstacle->NearestSurroundMark(here)->Position();
    const float near = life.targetSurroundPos ? Const::ColRadius : visionRadius;
    CanMove(AddMaths::GroundDistance(here, there) > near);
    if (CanMove())
        Move(there);
    else
        CurrentState(shoots ? State::FindTargetAtObstacle : State::WaitAtObstacle);
}

void EnemyController::Update_WaitAtObstacle() {
    if (!Instant::FrameCountReached(LOOKS_AROUND_EVERY)) return;
    if (HasObstacle())
        life.potentialTarget = FindTargetAlgorithm();
    else
        CurrentState(State::MoveToTarget);
}

void EnemyController::Update_FindTargetAtObstacle() {
    const ObstacleController* obstacle = Obstacle();
    if (!obstacle) return CurrentState(State::MoveToTarget);
    if (life.curTarget && obstacle->IsObstacle(life.curTarget)) CurTarget(nullptr);
    PlayerController* target = life.potentialTarget;
    if (!target) {
        life.potentialTarget = FindTargetAlgorithm();
        return;
    }
    if (TargetInRadius(target->object->Position(), ActiveAttackRadius() - WELL_IN_RANGE)) {
        ChangeTarget(target);
        life.potentialTarget = nullptr;
        if (life.curTarget && !IsBattling()) StartBattle();
    } else {
        life.potentialTarget = nullptr;
        TargetSurroundPos(nullptr);
        CurrentState(State::MoveToObstacle);
    }
}
