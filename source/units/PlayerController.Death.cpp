#include "units/PlayerController.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "persistence/SaveDataController.h"
#include "units/SummonerController.h"

namespace {
constexpr float SPELL_EFFECT_REMOVAL_DELAY_SECONDS = 0.1f;
constexpr float GHOST_RISE_STEP_SECONDS = 0.1f;
constexpr float PAUSE_AFTER_BLAST_SECONDS = 0.2f;
constexpr float REVIVED_HEALTH_RATIO = 0.01f;
}  // namespace

/// Called in each frame. Lets a unit without health fall, and revives a ghost that has regained enough health.
/// - `IsDead()`: from the fall until the revival.
/// - `life.isTurningToGhost`: at the beginning of this time, while the unit falls and its ghost rises.
/// - `IsGhost()`: from the moment when the ghost begins to rise until the revival.
void PlayerController::CheckHealth() {
    if (!Enabled() || life.isDisablingUnit) return;

    if (CurrentHealth() > 0) {
        const bool isRecoveringGhost = IsDead() && !life.isTurningToGhost;
        if (!isRecoveringGhost) return;
        const bool isCarryingOutOrder = IsMovingAway();
        if (!IsWalkingWithSummoner() && !isCarryingOutOrder) CurrentState(State::WalkWithSummoner);
        const bool hasEnoughHealth = HealthRatio() >= characterDetail.ReviveRequirement();
        if (hasEnoughHealth && !life.isReviving) Revive(/*playSound=*/true);
        return;
    }

    const bool modeHasGhosts = MainController::Mode() != GameMode::Challenge && !SceneInfoController::isEndless();
    if (IsNPC()) {
        RemoveFromBattle(/*refundMana=*/false);
    } else if (!modeHasGhosts) {
        SaveDataController::UseStaticTrigger("Unit_Lost");  // explained to the player the first time
        DisableFollower();
    } else if (!IsDead()) {
        StopAll();
        Start(DeadAndTurnToGhost());
    } else if (!life.isTurningToGhost && !IsGhost()) {  // DeadAndTurnToGhost was stopped too early
        BecomeGhost();
    }
}

// ---- turning into a ghost

void PlayerController::IsDead(bool isDead) {
    if (life.isDead == isDead) return;
    life.isDead = isDead;
    if (isDead) Died();
}

void PlayerController::Died() {
    life.isCastingSpell = false;
    if (figure) CancelTintMainSprite();
    CallLater([object = Ref<Object>(object)] { ZemHelper::ClearSpellEffect(object); },
              SPELL_EFFECT_REMOVAL_DELAY_SECONDS);
    OnDeadEventHandler(object);
}

/// Plays the unit's death, and turns the unit into a ghost.
Sequence PlayerController::DeadAndTurnToGhost() {
    Hold turning(this, life.isTurningToGhost);  // true until this sequence ends

    // The unit leaves the fight.
    life.queuedMovePoint = nullptr;  // cancels a waiting move order
    IsDead(true);
    CurrentState(State::None);
    MainController::PlayAudio_SoundEffect("SFX_Unit_Death");
    ResetHandlingEnemiesTarget();  // its attackers choose new targets
    StopBattleSequence();
    EndAilment();
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
    life.ghostMovePoint = object->Position();  // the ghost waits here during the fight
    CurTarget(nullptr);
    DisableAllStateSprites();  // hides the marks of its destination and its attack range
    if (ChosenUnit() == this) ChosenUnit(nullptr);
    enabledFollowers.Remove(this);
    co_await NextFrame();

    // The unit falls.
    Helper::PlayOnce(figure, "Defeated");
    co_await Seconds(Helper::ClipLength(figure, "Defeated"));
    OnPlayDefeatedAnimEventHandler(object);

    // The ghost rises.
    IsGhost(true);
    Helper::PlayOnce(figure, "Ghost");
    AnimateGhostRising();
    const float blastSeconds = HitEffect("Blast", /*isOnGround=*/false);
    co_await Seconds(blastSeconds);
    co_await Seconds(PAUSE_AFTER_BLAST_SECONDS);

    // The ghost follows the summoner.
    BecomeGhost();
    SaveDataController::UseStaticTrigger("Unit_Died_Once");  // explained to the player the first time
}

/// Lets the figure of a new ghost stretch and jump for a moment.
void PlayerController::AnimateGhostRising() {
    const auto after = [](float delay) {
        TweenOptions options;
        options.delay = delay;
        return options;
    };
    const auto setStretch = [this](float factor) { OnSpriteScaleYChanged(Sprite::PIXEL_PERFECT * factor); };
    const auto setHeight = [this](float worldUnits) { OnSpritePosZChanged(worldUnits); };  // above the ground

    // The figure stretches.
    setStretch(1.1f);
    setHeight(2);
    Tween::Value(figure->object, 1.1f, 1.2f, GHOST_RISE_STEP_SECONDS, setStretch);

    // Then the figure shrinks to its normal size and rises.
    Tween::Value(figure->object, 1.2f, 1, GHOST_RISE_STEP_SECONDS, setStretch, after(GHOST_RISE_STEP_SECONDS));
    Tween::Value(figure->object, 2, 3, GHOST_RISE_STEP_SECONDS, setHeight, after(GHOST_RISE_STEP_SECONDS));

    // Finally the figure comes down.
    Tween::Value(figure->object, 3, 0, GHOST_RISE_STEP_SECONDS, setHeight, after(2 * GHOST_RISE_STEP_SECONDS));
}

// Tweens call these two: they set the vertical size of the figure, and its height above the ground.
void PlayerController::OnSpriteScaleYChanged(float scaleY) { Helper::rescaleY(figure.Get(), scaleY); }
void PlayerController::OnSpritePosZChanged(float height) { Helper::reposLocalZ(figure->object, height); }

/// Lets the dead unit follow the summoner as a ghost, in its slot beside her.
void PlayerController::BecomeGhost() {
    IsGhost(true);
    ghostFollowers.Add(this);
    CurrentState(State::WalkWithSummoner);
    if (life.summonSlot) CurTarget(life.summonSlot->transform);
}

// ---- revival

/// Turns a ghost into a living unit again.
void PlayerController::Revive(bool playSound) {
    if (life.isDisablingUnit) return;  // the unit is being dismissed, and must not return to the battle
    life.isDead = life.isGhost = false;
    if (CurrentHealth() <= 0)  // otherwise it would fall again at once
        IncrementHealth(Helper::round(static_cast<float>(OriginalHealth()) * REVIVED_HEALTH_RATIO));
    ghostFollowers.Remove(this);
    enabledFollowers.Add(this);
    StopAll();
    ResetFigure();  // gives the figure its normal size, colour and height
    Start(PostRevive(playSound));
}

/// Plays the revival of a ghost, then returns the unit to its former state.
Sequence PlayerController::PostRevive(bool playSound) {
    Hold reviving(this, life.isReviving);  // true until this sequence ends
    State nextState = life.state;
    if (nextState == State::None) {  // there is no state to return to
        // If the summoner revives all ghosts, they walk on with her.
        const bool summonerRevivesGhosts = SummonerController::summoner->CurrentState() == State::UseSkill;
        nextState = summonerRevivesGhosts ? State::WalkWithSummoner : State::Idle;
    }
    CurrentState(State::None);
    if (playSound) MainController::PlayAudio_SoundEffect("SFX_Unit_Revive");
    Helper::PlayOnce(figure, "Revive");
    HitEffect("Revive Effect", /*isOnGround=*/true);
    co_await Seconds(Helper::ClipLength(figure, "Revive"));
    CurrentState(nextState);
}
