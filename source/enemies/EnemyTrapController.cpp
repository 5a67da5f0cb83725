#include "enemies/EnemyTrapController.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/FingerHit.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "things/BushesController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(EnemyTrapController);

namespace {
constexpr float SEIZE_MOMENT_IN_CLIP = 4.0f / 9;  // as a share of the attack clip
constexpr float HURT_CLIP_SECONDS = 0.5f;
constexpr float SECONDS_BETWEEN_TAP_HINTS = 1;
}  // namespace

void EnemyTrapController::OnEnabled() {
    EnemyController::OnEnabled();
    activeEnemyTraps.Add(this);
    if (BushDisguise()) Helper::SetActive(BushDisguise()->bushSprite(), false);
    trap.timer = enemyDetail.CoolDownSpeed() - initCoolDownTime;
    trap.trapDelayTime = trapSkill.ailmentToCause.delayTime;
    CurrentState(State::CoolingDown);
}

void EnemyTrapController::OnDisabled() {
    EnemyController::OnDisabled();
    activeEnemyTraps.Remove(this);
    trap = {};
}

/// Changes the state. Ignores all states that are not for traps. In `State::Wait` the trap holds units until the player
/// has freed them with taps.
void EnemyTrapController::CurrentState(State state) {
    const bool isTrapState = state == State::CoolingDown || state == State::Preparing || state == State::Trapping ||
                             state == State::Wait || (state == State::None && IsDead());
    if (!isTrapState || state == life.state) return;
    life.state = state;
    if (state == State::Wait && !life.alreadyReveal) {
        life.alreadyReveal = true;
        life.showTapGO = ZemHelper::ShowFingerTap(this);
        life.nudgeBar = ZemHelper::ShowNudgeBar(this);
    }
    if (state == State::CoolingDown) onUnitsReleased();
}

/// Replaces the steps of a normal enemy, which walks and fights.
void EnemyTrapController::OnFrame() {
    BasicAnimate_EnemyTrap();
    if (SkipEnabled()) return;  // the battle is paused, or all characters hold still
    if (IsActivated()) AddToActiveEnemies();
    if (life.state != State::None) State_Update();
    CheckFacingScale();
    if (GetStatusAilment() != StatusAilment::Normal) SetStatusAilment(StatusAilment::Normal);  // traps are immune
}

/// Plays the idle clip, unless the trap shows something else.
void EnemyTrapController::BasicAnimate_EnemyTrap() {
    if (IsDead() || life.isActivatingEnemy || trap.isReacting || trap.isPlayingAttackAnim) return;
    const std::string& clip = IsActivated() ? idleAnim : inactiveIdleAnim;
    if (HasClip(clip)) PlayAnim(clip, /*startsAtRandomFrame=*/false);
}

/// Runs the present state: cooling down, waiting for characters to seize, or holding them. In `State::Trapping` the
/// trap releases them by itself, in `State::Wait` only after taps.
void EnemyTrapController::State_Update() {
    const float holdDuration = trapSkill.ailmentToCause.affectTime;
    if (IsDead()) {
        CurrentState(State::None);
    } else if (life.state == State::Preparing) {
        Prepare();
    } else if (life.state == State::CoolingDown && life.spawn->isActivated) {
        trap.timer += Time::Delta();
        if (trap.timer < enemyDetail.CoolDownSpeed()) return;
        trap.timer = 0;
        CurrentState(State::Preparing);
    } else if (life.state == State::Trapping) {
        trap.timer += Time::Delta();
        if (trap.timer >= holdDuration) ReleaseUnits();
    } else if (life.state == State::Wait) {
        if (!IsHoldingUnits()) return RemoveHintsAfterEscape();
        trap.timer += Time::Delta();
        if (trap.timer < SECONDS_BETWEEN_TAP_HINTS) return;
        trap.timer = 0;
        // The hint may be gone since the last time. The player needs it, because the units can cover the trap.
        if (!life.showTapGO) life.showTapGO = ZemHelper::ShowFingerTap(object);
        onWaitingForTaps();
    }
}

// ---- seizing units

/// Waits until the summoner is in range, then seizes all characters on her side. Checks this again if their number
/// changes.
void EnemyTrapController::Prepare() {
    const std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    std::erase_if(trap.trappedPlayers, [](const PlayerController* unit) { return !unit; });
    if (units.size() != trap.trappedPlayers.size()) {
        trap.trappedPlayers.clear();
        const SummonerController* summoner = SummonerController::summoner;
        if (summoner && TargetInRadius(summoner->object->Position(), trapSkill.effectRadius))
            trap.trappedPlayers.assign(units.begin(), units.end());
    }
    if (trap.trappedPlayers.empty()) {
        trap.trapDelayTime = trapSkill.ailmentToCause.delayTime;
        return;
    }
    trap.trapDelayTime = std::max(trap.trapDelayTime - Time::Delta(), 0.0f);
    if (trap.trapDelayTime <= 0 && !trap.isPlayingAttackAnim) Start(SeizeUnits());
}

/// Plays the attack clip. Seizes the units in the middle of it.
Sequence EnemyTrapController::SeizeUnits() {
    Hold attacking(this, trap.isPlayingAttackAnim);
    Hold striking(this, life.engaging);
    const std::string clip = IsActivated() ? attackAnimName : inactiveAttackAnim;
    const float length = HasClip(clip) ? Sprite()->ClipLength(clip) : 0;
    if (length > 0) {
        ForceClearAnimName();
        PlayAnim(clip, /*startsAtRandomFrame=*/false);
        co_await Seconds(length * SEIZE_MOMENT_IN_CLIP);
    }
    AttackTrappedPlayers();
    if (length > 0) co_await Seconds(length * (1 - SEIZE_MOMENT_IN_CLIP));
}

/// Damages the seized units, and gives them the ailment that holds them.
void EnemyTrapController::AttackTrappedPlayers() {
    if (trap.trappedPlayers.empty()) return;
    MainController::PlayAudio_SoundEffect("SFX_WildTreant_Attack");
    const AilmentDetail& ailment = trapSkill.ailmentToCause;
    for (const LifeRef<PlayerController>& unit : std::vector(trap.trappedPlayers)) {
        if (!unit) continue;
        unit->SetStatusAilment(ailment.ailmentType, &ailment);
        if (trapSkill.effect > 0) unit->DecrementHealth(static_cast<int>(trapSkill.effect));
    }
    CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);
    trap.timer = 0;
    CurrentState(canTapUntangle ? State::Wait : State::Trapping);
}

bool EnemyTrapController::IsHoldingUnits() const {
    return std::ranges::any_of(trap.trappedPlayers, [this](const LifeRef<PlayerController>& unit) {
        return unit && unit->CurrentAilment() == trapSkill.ailmentToCause.ailmentType;
    });
}

// ---- releasing units

/// Removes the tap hints when the units have become free without enough taps.
void EnemyTrapController::RemoveHintsAfterEscape() {
    if (!life.showTapGO) return;
    RemoveTapHints();
    onUnitsReleased();
}

/// Frees the units from the ailment that holds them.
void EnemyTrapController::ClearTrappedPlayers() {
    for (const LifeRef<PlayerController>& unit : std::exchange(trap.trappedPlayers, {}))
        if (unit) unit->SetStatusAilment(StatusAilment::Normal);
    RemoveTapHints();
}

void EnemyTrapController::ReleaseUnits() {
    ClearTrappedPlayers();
    trap.timer = 0;
    CurrentState(State::CoolingDown);
}

EnemyTrapController* EnemyTrapController::FindHoldingTrapAt(vec3 touchPoint) {
    return FindTouched<EnemyTrapController>(activeEnemyTraps.All(), [touchPoint](EnemyTrapController* trap) {
        return trap->life.state == State::Wait ? trap->HitByTouch(touchPoint) : FingerHit();
    });
}

/// Counts one tap. The last one makes the trap release its units.
void EnemyTrapController::OnTapEnemyTrap() {
    if (!Enabled() || life.state != State::Wait) return;
    if (NudgeHp() <= 1) return ReleaseUnits();
    NudgeHp(NudgeHp() - 1);
    MainController::PlayAudio_SoundEffect("SFX_Bush_Tap");
    const std::string clip = IsActivated() ? "Tap" : "Inactive Tap";
    if (HasClip(clip)) PlayReaction(clip, Sprite()->ClipLength(clip));
}

// ---- clips

void EnemyTrapController::PlayHurtAnim() {
    if (hurtAnims.empty() || life.engaging) return;
    PlayReaction(Chance::OneOf(hurtAnims), HURT_CLIP_SECONDS);
}

void EnemyTrapController::PlayReaction(const std::string& clip, float duration) {
    trap.reaction.Stop();
    trap.reaction = Start(PlayReactionClip(clip, duration));
}

Sequence EnemyTrapController::PlayReactionClip(std::string clip, float duration) {
    Hold reacting(this, trap.isReacting);
    ForceClearAnimName();
    PlayAnim(clip, /*startsAtRandomFrame=*/false);
    co_await Seconds(duration);
}
