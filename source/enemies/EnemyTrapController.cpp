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
constexpr float SEIZES_AT = 4.0f / 9;  // share of its clip
constexpr float FLINCHES_FOR = 0.5f;
constexpr float WAITS_FOR_TAPS = 1;  // second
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

void EnemyTrapController::CurrentState(State state) {
    const bool isKnown = state == State::CoolingDown || state == State::Preparing || state == State::Trapping ||
                         state == State::Wait || (state == State::None && IsDead());
    if (!isKnown || state == life.state) return;
    life.state = state;
    if (state == State::Wait && !life.alreadyReveal) {
        life.alreadyReveal = true;
        life.showTapGO = ZemHelper::ShowFingerTap(this);
        life.nudgeBar = ZemHelper::ShowNudgeBar(this);
    }
    if (state == State::CoolingDown) onLetGo();
}

void EnemyTrapController::OnFrame() {
    BasicAnimate_EnemyTrap();
    if (SkipEnabled()) return;
    if (IsActivated()) AddToActiveEnemies();
    if (life.state != State::None) State_Update();
    CheckFacingScale();
    if (GetStatusAilment() != StatusAilment::Normal) SetStatusAilment(StatusAilment::Normal);
}

void EnemyTrapController::BasicAnimate_EnemyTrap() {
    if (IsDead() || life.isActivatingEnemy || trap.isReacting || trap.isPlayingAttackAnim) return;
    const std::string& clip = IsActivated() ? idleAnim : inactiveIdleAnim;
    if (HasClip(clip)) PlayAnim(clip, false);
}

void EnemyTrapController::State_Update() {
    const float holdsFor = trapSkill.ailmentToCause.affectTime;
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
        if (trap.timer >= holdsFor) LetGo();
    } else if (life.state == State::Wait) {
        if (!HoldsSomebody()) return Tire();
        trap.timer += Time::Delta();
        if (trap.timer < WAITS_FOR_TAPS) return;
        trap.timer = 0;
        // When the trap seizes again, a single tap is enough, but the units may hide it from the player.
        if (!life.showTapGO) life.showTapGO = ZemHelper::ShowFingerTap(object);
        onHolds();
    }
}

// ---- seizing units

/// Waits until the summoner is in range, then seizes all characters. Looks again whenever their number changes.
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
    if (trap.trapDelayTime <= 0 && !trap.isPlayingAttackAnim) Start(Strike());
}

Sequence EnemyTrapController::Strike() {
    Hold attacking(this, trap.isPlayingAttackAnim);
    Hold striking(this, life.engaging);
    const std::string clip = IsActivated() ? attackAnimName : inactiveAttackAnim;
    const float length = HasClip(clip) ? Sprite()->ClipLength(clip) : 0;
    if (length > 0) {
        ForceClearAnimName();
        PlayAnim(clip, false);
        co_await Seconds(length * SEIZES_AT);
    }
    AttackTrappedPlayers();
    if (length > 0) co_await Seconds(length * (1 - SEIZES_AT));
}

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

bool EnemyTrapController::HoldsSomebody() const {
    return std::ranges::any_of(trap.trappedPlayers, [this](const LifeRef<PlayerController>& unit) {
        return unit && unit->CurrentAilment() == trapSkill.ailmentToCause.ailmentType;
    });
}

// ---- releasing units

/// Hides the tap hints if the units are free again before the trap was tapped often enough.
void EnemyTrapController::Tire() {
    if (!life.showTapGO) return;
    RemoveTapHints();
    onLetGo();
}

void EnemyTrapController::ClearTrappedPlayers() {
    for (const LifeRef<PlayerController>& unit : std::exchange(trap.trappedPlayers, {}))
        if (unit) unit->SetStatusAilment(StatusAilment::Normal);
    RemoveTapHints();
}

void EnemyTrapController::LetGo() {
    ClearTrappedPlayers();
    trap.timer = 0;
    CurrentState(State::CoolingDown);
}

EnemyTrapController* EnemyTrapController::Holding(vec3 finger) {
    return FindTouched<EnemyTrapController>(activeEnemyTraps.All(), [finger](EnemyTrapController* trap) {
        return trap->life.state == State::Wait ? trap->HitBy(finger) : FingerHit();
    });
}

void EnemyTrapController::OnTapEnemyTrap() {
    if (!Enabled() || life.state != State::Wait) return;
    if (NudgeHp() <= 1) return LetGo();
    NudgeHp(NudgeHp() - 1);
    MainController::PlayAudio_SoundEffect("SFX_Bush_Tap");
    const std::string clip = IsActivated() ? "Tap" : "Inactive Tap";
    if (HasClip(clip)) React(clip, Sprite()->ClipLength(clip));
}

// ---- clips

void EnemyTrapController::PlayHurtAnim() {
    if (hurtAnims.empty() || life.engaging) return;
    React(Chance::OneOf(hurtAnims), FLINCHES_FOR);
}

void EnemyTrapController::React(const std::string& clip, float seconds) {
    trap.reaction.Stop();
    trap.reaction = Start(ShowReaction(clip, seconds));
}

Sequence EnemyTrapController::ShowReaction(std::string clip, float seconds) {
    Hold reacting(this, trap.isReacting);
    ForceClearAnimName();
    PlayAnim(clip, false);
    co_await Seconds(seconds);
}
