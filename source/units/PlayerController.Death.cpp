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
constexpr float EFFECTS_STAY_SECONDS = 0.1f;
constexpr float RISES_SECONDS = 0.1f;
constexpr float AFTER_THE_BLAST = 0.2f;
constexpr float COMES_BACK_WITH = 0.01f;  // share of the full health
}  // namespace

void PlayerController::CheckHealth() {
    if (!Enabled() || life.isDisablingUnit) return;

    if (CurrentHealth() > 0) {
        if (!IsDead() || life.isTurningToGhost) return;
        if (!IsWalkingWithSummoner() && !IsMovingAway()) CurrentState(State::WalkWithSummoner);
        if (characterDetail.ReviveRequirement() <= HealthRatio() && !life.isReviving) Revive(true);
    } else if (IsNPC()) {
        SendAway(false);
    } else if (MainController::Mode() == GameMode::Challenge || SceneInfoController::isEndless()) {
        SaveDataController::UseStaticTrigger("Unit_Lost");
        DisableFollower();
    } else if (!IsDead()) {
        StopAll();
        Start(DeadAndTurnToGhost());
    } else if (!life.isTurningToGhost && !IsGhost()) {
        BecomeGhost();
    }
}

// ---- turning into a ghost

void PlayerController::IsDead(bool dead) {
    if (life.isDead == dead) return;
    life.isDead = dead;
    if (dead) Died();
}

void PlayerController::Died() {
    life.isCastingSpell = false;
    if (figure) CancelTintMainSprite();
    CallLater([object = Ref<Object>(object)] { ZemHelper::ClearSpellEffect(object); }, EFFECTS_STAY_SECONDS);
    OnDeadEventHandler(object);
}

Sequence PlayerController::DeadAndTurnToGhost() {
    Hold turning(this, life.isTurningToGhost);
    life.queuedMove = nullptr;
    IsDead(true);
    CurrentState(State::None);
    MainController::PlayAudio_SoundEffect("SFX_Unit_Death");
    ResetHandlingEnemiesTarget();
    StopBattleSequence();
    EndAilment();
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
    life.ghostMovePoint = object->Position();
    CurTarget(nullptr);
    DisableAllStateSprites();
    if (ChosenUnit() == this) ChosenUnit(nullptr);
    enabledFollowers.Remove(this);
    co_await NextFrame();

    Helper::PlayOnce(figure, "Defeated");
    co_await Seconds(Helper::ClipLength(figure, "Defeated"));

    OnPlayDefeatedAnimEventHandler(object);
    IsGhost(true);
    Helper::PlayOnce(figure, "Ghost");
    Rise();
    co_await Seconds(HitEffect("Blast", false));

    co_await Seconds(AFTER_THE_BLAST);
    BecomeGhost();
    SaveDataController::UseStaticTrigger("Unit_Died_Once");
}

/// Makes the figure grow and jump a little.
void PlayerController::Rise() {
    const auto after = [](float delay) {
        TweenOptions options;
        options.delay = delay;
        return options;
    };
    const auto swell = [this](float factor) { OnSpriteScaleYChanged(Sprite::PIXEL_PERFECT * factor); };
    const auto leap = [this](float height) { OnSpritePosZChanged(height); };
    swell(1.1f);
    leap(2);
    Tween::Value(figure->object, 1.1f, 1.2f, RISES_SECONDS, swell);
    Tween::Value(figure->object, 1.2f, 1, RISES_SECONDS, swell, after(RISES_SECONDS));
    Tween::Value(figure->object, 2, 3, RISES_SECONDS, leap, after(RISES_SECONDS));
    Tween::Value(figure->object, 3, 0, RISES_SECONDS, leap, after(2 * RISES_SECONDS));
}

void PlayerController::OnSpriteScaleYChanged(float height) { Helper::rescaleY(figure.Get(), height); }
void PlayerController::OnSpritePosZChanged(float height) { Helper::reposLocalZ(figure->object, height); }

void PlayerController::BecomeGhost() {
    IsGhost(true);
    ghostFollowers.Add(this);
    CurrentState(State::WalkWithSummoner);
    if (life.summonSlot) CurTarget(life.summonSlot->transform);
}

// ---- revival

void PlayerController::Revive(bool byUnit) {
    if (life.isDisablingUnit) return;  // the unit is being dismissed and has lost its slot
    life.isDead = life.isGhost = false;
    if (CurrentHealth() <= 0) IncrementHealth(Helper::round(static_cast<float>(OriginalHealth()) * COMES_BACK_WITH));
    ghostFollowers.Remove(this);
    enabledFollowers.Add(this);
    StopAll();
    ResetFigure();
    Start(PostRevive(byUnit));
}

Sequence PlayerController::PostRevive(bool byUnit) {
    Hold reviving(this, life.isReviving);
    State next = life.state;
    if (next == State::None)
        next = SummonerController::summoner->CurrentState() == State::UseSkill ? State::WalkWithSummoner : State::Idle;
    CurrentState(State::None);
    if (byUnit) MainController::PlayAudio_SoundEffect("SFX_Unit_Revive");
    Helper::PlayOnce(figure, "Revive");
    HitEffect("Revive Effect", true);
    co_await Seconds(Helper::ClipLength(figure, "Revive"));
    CurrentState(next);
}
