#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"

// The clips of an enemy that neither fights nor uses a skill. They depend on its state.

namespace {
const std::string WALK_WATER = "Walk Water", SLEEP = "Sleep";
}

/// Plays the idle or the walk clip in every frame, unless the enemy shows something else.
void EnemyController::BasicAnimate() {
    if (!figure) return;

    // All characters hold still while a unit is levelled up or a card is revealed.
    const bool mustFinishClip = ActorIsActing() || life.isActivatingEnemy || life.isDead;
    const bool mustHoldStill = GameController::SkipCharAction() && !mustFinishClip;
    if (mustHoldStill) {
        if (!figure->IsPaused()) figure->Pause();
        return;
    }
    if (figure->IsPaused() && !life.pauseAnimator) figure->Resume();

    // In all these cases, other code plays the clips.
    // While the stage fades in (state Fade), scripted events stand still.
    const bool isInScriptedEvent = ActorIsActing() && GameController::GameState() != GameController::State::Fade;
    const bool isInFight = life.isBattling || life.isCastingSpell;
    const bool isDying = life.isDead || life.isDefeated;
    const bool isChangingPose = life.isActivatingEnemy || life.isWakingUp || life.isRevealing || life.isChangingTerrain;
    const bool isHelpless = life.stunCount > 0 || GetStatusAilment() != StatusAilment::Normal;
    if (life.isCastingSpell) ForceClearAnimName();  // lets the idle or walk clip start again after the spell
    if (isInScriptedEvent || isInFight || isDying || isChangingPose || isHelpless) return;
    if (GameController::GameIsPaused()) return;

    if (CanPlayMoveAnim())
        ShowWalk();
    else
        ShowIdle();
}

/// Whether to show the enemy's walk clip. Otherwise, the enemy stands, and its idle clip is shown.
bool EnemyController::CanPlayMoveAnim() const {
    switch (life.state) {
        case State::Idle: {
            const bool isAboutToSetOut = life.isChangingMoveToTarget;
            return !isAboutToSetOut && CanMove();
        }
        case State::WaitThenFindTarget:  // waits before an attack, and may wander around meanwhile
        case State::MoveToTarget:
        case State::Retreat:
        case State::Chaser:  // chases the summoner
        case State::MoveToObstacle:
            return CanMove();
        case State::MoveToBattlePoint:
            return true;
        default:
            return false;
    }
}

void EnemyController::ShowWalk() {
    if (!life.isActivated && HasClip(inactiveWalkAnim))
        PlayAnim(inactiveWalkAnim, /*startsAtRandomFrame=*/false);
    else
        PlayClipWithoutFlicker(WalkAnim());
}

/// Keeps the enemy invisible until its activation clip starts.
void EnemyController::StayInvisibleUntilActivated() {
    life.isInvisibleUntilActivated = true;
    ShowEmptyFrame();
}

/// Whether the enemy is still invisible because its activation clip has not started yet.
bool EnemyController::IsWaitingToAppear() const {
    if (!life.isInvisibleUntilActivated || life.isActivated || activateRadius > 0 || !HasClip(activateAnim))
        return false;
    // Enemies that are activated without this clip, and actors of scripted events, become visible when they walk.
    if (life.state == State::MoveToTarget) return !life.spawn->activateOnSpawn && !HasRole(EnemySpecialRole::Actor);
    return life.state == State::WaitThenFindTarget || life.state == State::Wait;
}

/// Makes the figure invisible until its next clip starts. Does nothing if the enemy has no activation clip.
void EnemyController::ShowEmptyFrame() {
    if (!HasClip(activateAnim)) return;
    ForceClearAnimName();
    figure->HideUntilPlayed(activateAnim);
}

/// Plays the clip of an enemy that stands still: hidden, asleep, not activated yet, resting after a retreat, or idle.
void EnemyController::ShowIdle() {
    if (IsWaitingToAppear()) return ShowEmptyFrame();  // nobody can see it yet
    if (life.state == State::Idle && life.wanderType == WanderType::Sleep && HasClip(SLEEP))
        return PlayAnim(SLEEP, /*startsAtRandomFrame=*/false);
    const bool isInWater = life.terrainType == TerrainType::Water;  // there it swims, even if it is not activated
    if (!life.isActivated && !isInWater && HasClip(inactiveIdleAnim))
        return PlayAnim(inactiveIdleAnim, /*startsAtRandomFrame=*/false);
    // An enemy that wanders around sometimes stops and plays a special idle clip.
    if (life.state == State::Idle && life.wanderType == WanderType::Idle && HasClip(life.currentWanderIdle))
        return PlayAnim(life.currentWanderIdle, /*startsAtRandomFrame=*/false);
    const bool isRestingAfterRetreat = life.state == State::Retreat && life.isDelaying;
    if (isRestingAfterRetreat && HasClip(life.retreatAnim)) {
        if (life.isPlayingRetreatAnim) return;
        if (!life.retreatAnimPlayed) {  // plays only once, then the enemy stands idle
            life.retreatAnimPlayed = true;
            Start(PlayRetreatAnim());
            return;
        }
    }
    if (HasClip(idleAnim)) PlayClipWithoutFlicker(IdleAnim());  // `IdleAnim()` is `idleAnim`, or in water a swim clip
}

Sequence EnemyController::PlayRetreatAnim() {
    Hold playing(this, life.isPlayingRetreatAnim);
    PlayAnim(life.retreatAnim, /*startsAtRandomFrame=*/false);
    co_await Seconds(ClipLength(life.retreatAnim));
}

const std::string& EnemyController::IdleAnim() const {
    return life.terrainType == TerrainType::Water ? WALK_WATER : idleAnim;
}
const std::string& EnemyController::WalkAnim() const {
    return life.terrainType == TerrainType::Water ? WALK_WATER : walkAnim;
}

// ---- playing clips

/// Plays a clip, unless it is the one that was started last.
void EnemyController::PlayAnim(const std::string& animName, bool startsAtRandomFrame) {
    if (!figure || life.pauseAnimator || animName == life.currentAnimName) return;
    life.currentAnimName = animName;
    if (!DelayClipWhileSteppingAside(animName)) Helper::PlayOnce(figure, animName, startsAtRandomFrame);
}

/// Plays the idle or the walk clip if it is requested in two frames in a row, or if the last clip has ended. An enemy
/// that is hit or changes its target stands still for only one frame, and this must not be visible.
void EnemyController::PlayClipWithoutFlicker(const std::string& clipName) {
    if (clipName == life.requestedClip || (figure && !figure->IsPlaying()))
        PlayAnim(clipName, /*startsAtRandomFrame=*/true);
    life.requestedClip = clipName;
}

bool EnemyController::HasClip(const std::string& animName) const {
    return figure && !animName.empty() && figure->HasClip(animName);
}

float EnemyController::ClipLength(const std::string& animName) const {
    return HasClip(animName) ? figure->ClipLength(animName) : 0;
}

std::string EnemyController::FilterAnimName(const std::string& preferred, const std::string& fallback) const {
    return HasClip(preferred) ? preferred : fallback;
}
