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

/// Runs when the trap is taken from the pool. It begins with a cooldown.
void EnemyTrapController::OnEnabled() {
    EnemyController::OnEnabled();
    activeEnemyTraps.Add(this);
    if (BushDisguise()) Helper::SetActive(BushDisguise()->bushSprite(), false);  // a trap hides without a bush
    const float cooldownSeconds = enemyDetail.CoolDownSpeed();
    trap.timer = cooldownSeconds - initCoolDownTime;  // so that the first cooldown takes `initCoolDownTime`
    trap.trapDelayTime = trapSkill.ailmentToCause.delayTime;
    CurrentState(State::CoolingDown);
}

void EnemyTrapController::OnDisabled() {
    EnemyController::OnDisabled();
    activeEnemyTraps.Remove(this);
    trap = {};
}

/// Changes the state. Ignores all states that are not for traps.
void EnemyTrapController::CurrentState(State state) {
    const bool isTrapState = state == State::CoolingDown || state == State::Preparing || state == State::Trapping ||
                             state == State::Wait || (state == State::None && IsDead());
    if (!isTrapState || state == life.state) return;
    life.state = state;

    // In `State::Wait`, the player can free the seized units with taps. The first time, hints ask for taps at once.
    // Later, only the finger appears, after a moment (`State_Update`).
    const bool needsTapHints = state == State::Wait && !life.alreadyReveal;
    if (needsTapHints) {
        life.alreadyReveal = true;
        life.showTapGO = ZemHelper::ShowFingerTap(this);
        life.nudgeBar = ZemHelper::ShowNudgeBar(this);
    }

    if (state == State::CoolingDown) onUnitsReleased();
}

/// Replaces the steps of a normal enemy, which walks and fights.
void EnemyTrapController::OnFrame() {
    BasicAnimate_EnemyTrap();
    const bool mustHoldStill = SkipEnabled();  // the battle is paused, for example
    if (mustHoldStill) return;
    if (IsActivated()) AddToActiveEnemies();  // from now on, units can attack it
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

/// Called in every frame. What the trap does depends on its state.
void EnemyTrapController::State_Update() {
    const float cooldownSeconds = enemyDetail.CoolDownSpeed();
    const float holdSeconds = trapSkill.ailmentToCause.affectTime;
    const bool isGroupActivated = life.spawn && life.spawn->isActivated;
    if (IsDead()) return CurrentState(State::None);

    switch (life.state) {
        // The trap rests for a while. The time begins to run when the trap's group has been activated.
        case State::CoolingDown:
            if (!isGroupActivated) return;
            trap.timer += Time::Delta();
            if (trap.timer < cooldownSeconds) return;
            trap.timer = 0;
            return CurrentState(State::Preparing);

        // The trap lies in wait, and seizes units when the summoner comes near.
        case State::Preparing:
            return Prepare();

        // The trap holds units, and releases them after a while.
        case State::Trapping:
            trap.timer += Time::Delta();
            if (trap.timer >= holdSeconds) ReleaseUnits();
            return;

        // The trap holds units until the player has tapped it often enough. If the units become free earlier, the hints
        // that ask for taps disappear, but the trap still waits for the taps.
        case State::Wait:
            if (!IsHoldingUnits()) return RemoveHintsAfterEscape();

            // Once a second, remind the player to tap.
            trap.timer += Time::Delta();
            if (trap.timer < SECONDS_BETWEEN_TAP_HINTS) return;
            trap.timer = 0;
            if (!life.showTapGO) life.showTapGO = ZemHelper::ShowFingerTap(object);
            onWaitingForTaps();
            return;

        default:  // traps have no other states
            return;
    }
}

// ---- seizing units

/// Called in every frame while the trap lies in wait. When the summoner comes near, the trap chooses all characters on
/// her side as its victims. After a short delay, the trap seizes them. If she is still near after an earlier attack,
/// there is no delay.
void EnemyTrapController::Prepare() {
    const std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    auto& victims = trap.trappedPlayers;
    const auto hasLeftBattle = [](const PlayerController* unit) { return !unit; };  // such a reference has become null
    std::erase_if(victims, hasLeftBattle);

    // Either all characters are victims, or none. Choose again if the number of victims does not fit: at first there
    // are none, and later a character can join the battle or fall.
    const bool mustChooseAgain = victims.size() != units.size();
    if (mustChooseAgain) {
        victims.clear();
        const SummonerController* summoner = SummonerController::summoner;
        const bool isSummonerNear = summoner && TargetInRadius(summoner->object->Position(), trapSkill.effectRadius);
        if (isSummonerNear) victims.assign(units.begin(), units.end());
    }

    // The delay does not begin while there are no victims.
    if (victims.empty()) {
        trap.trapDelayTime = trapSkill.ailmentToCause.delayTime;
        return;
    }
    trap.trapDelayTime = std::max(trap.trapDelayTime - Time::Delta(), 0.0f);
    const bool isDelayOver = trap.trapDelayTime <= 0;
    if (isDelayOver && !trap.isPlayingAttackAnim) Start(SeizeUnits());
}

/// Plays the attack clip. Seizes the units in the middle of it.
Sequence EnemyTrapController::SeizeUnits() {
    // Both flags are true until this sequence ends.
    Hold attacking(this, trap.isPlayingAttackAnim);  // prevents a second attack and the idle clip
    Hold striking(this, life.engaging);              // prevents hurt clips
    // An activated trap has been revealed. It is drawn in another way than one that is still hidden.
    const std::string clip = IsActivated() ? attackAnimName : inactiveAttackAnim;
    const float clipSeconds = HasClip(clip) ? Sprite()->ClipLength(clip) : 0;
    if (clipSeconds > 0) {
        ForceClearAnimName();  // so that the same clip can start again
        PlayAnim(clip, /*startsAtRandomFrame=*/false);
        co_await Seconds(clipSeconds * SEIZE_MOMENT_IN_CLIP);
    }
    AttackTrappedPlayers();
    if (clipSeconds > 0) co_await Seconds(clipSeconds * (1 - SEIZE_MOMENT_IN_CLIP));
}

/// Damages the seized units, and gives them the ailment that holds them.
void EnemyTrapController::AttackTrappedPlayers() {
    if (trap.trappedPlayers.empty()) return;
    MainController::PlayAudio_SoundEffect("SFX_WildTreant_Attack");
    const AilmentDetail& ailment = trapSkill.ailmentToCause;
    const int damage = static_cast<int>(trapSkill.effect);
    for (const LifeRef<PlayerController>& unit : std::vector(trap.trappedPlayers)) {  // a copy, because units may die
        if (!unit) continue;
        unit->SetStatusAilment(ailment.ailmentType, &ailment);
        if (trapSkill.effect > 0) unit->DecrementHealth(damage);
    }
    CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);  // fires triggers that wait for the group's first fight
    trap.timer = 0;
    // Wait: the trap waits for taps that free the units. Trapping: the trap itself releases the units after a while.
    const bool areFreedByTaps = canTapUntangle;
    CurrentState(areFreedByTaps ? State::Wait : State::Trapping);
}

/// Whether any of the seized units still has the ailment that holds it.
bool EnemyTrapController::IsHoldingUnits() const {
    return std::ranges::any_of(trap.trappedPlayers, [this](const LifeRef<PlayerController>& unit) {
        return unit && unit->CurrentAilment() == trapSkill.ailmentToCause.ailmentType;
    });
}

// ---- releasing units

/// Called in every frame after the units have become free without enough taps. Removes the hints that ask for taps.
/// The trap stays in `State::Wait`, so it seizes nobody again until the player has tapped it often enough.
void EnemyTrapController::RemoveHintsAfterEscape() {
    if (!life.showTapGO) return;  // the hints have already been removed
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

/// Counts one tap on a trap that holds units. The last tap makes the trap release them. The count is not restored, so a
/// single tap is enough when the trap seizes units again.
void EnemyTrapController::OnTapEnemyTrap() {
    const bool isWaitingForTaps = Enabled() && life.state == State::Wait;
    if (!isWaitingForTaps) return;
    const int neededTaps = NudgeHp();
    if (neededTaps <= 1) return ReleaseUnits();
    NudgeHp(neededTaps - 1);
    MainController::PlayAudio_SoundEffect("SFX_Bush_Tap");
    const std::string clip = IsActivated() ? "Tap" : "Inactive Tap";  // inactive: the trap is still hidden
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
