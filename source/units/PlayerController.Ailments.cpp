#include <algorithm>

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "records/BuffStats.h"
#include "units/EmotionController.h"
#include "units/PlayerController.h"
#include "units/RangeForkAttackEnabler.h"

namespace {
constexpr float healthDropRate = 1;  // seconds between two losses of health
constexpr float entangledHeightMax = 1.1f, SQUEEZE_SECONDS = 0.1f;
}  // namespace

// ---- ailments: one at a time

void PlayerController::SetStatusAilment(StatusAilment ailment, const AilmentDetail* detail) {
    if (!Enabled()) return;  // otherwise the ailment would last into the next life
    if (!detail) detail = MainController::GetAilmentDetailByType(ailment);
    if (ailment == StatusAilment::Normal) return EndAilment();
    if (!detail) return;

    const bool isNew = CurrentAilment() == StatusAilment::Normal;
    if (!isNew && ailment != CurrentAilment()) return;
    life.ailment = *detail;
    life.ailment.ailmentType = ailment;
    life.ailmentTimer = 0;
    if (!isNew) return;
    life.healthDropTimer = 0;
    PlayAilmentAnim_disable(life.ailment.ailmentStartAnim, life.ailment.ailmentAnimIsFloor, false);
    if (ailment == StatusAilment::Entangle) Entangled();
}

void PlayerController::EndAilment() {
    if (CurrentAilment() == StatusAilment::Normal) return;
    onEmotion(Emotion::None);
    PlayAilmentAnim_disable(life.ailment.ailmentEndAnim, life.ailment.ailmentAnimIsFloor, true);
    ResetCurrentStatusAilment();

    const int health = CurrentHealth(), mana = characterDetail.mana;
    characterDetail.ResetCurrentState();
    characterDetail.health = std::min(health, OriginalHealth());
    characterDetail.mana = mana;
    ResetSpeed();
    if (!IsDead() && figure) figure->Color({});
}

void PlayerController::ResetCurrentStatusAilment() { life.ailment = NoAilment(); }

void PlayerController::CheckStatusAilment() {
    if (CurrentAilment() == StatusAilment::Normal || IsDead()) return;
    life.ailmentTimer += Time::Delta();
    if (life.ailment.healthDrop > 0) {
        life.healthDropTimer += Time::Delta();
        if (life.healthDropTimer >= healthDropRate) {
            DecrementHealth(life.ailment.healthDrop, true);
            life.healthDropTimer = 0;
        }
    }
    if (life.ailmentTimer >= life.ailment.affectTime * (1 - characterDetail.AilmentResistance())) EndAilment();
}

void PlayerController::PlayAilmentAnim_disable(const std::string& clip, bool isFloor, bool disableOnEnd) {
    if (!ailmentSprite) return;
    life.disableAilmentAnimOnEnd = disableOnEnd;
    PlaceEffect(ailmentSprite, partsFacingLeft.ailment, isFloor);
    ailmentSprite->Alpha(ailmentSprite->Play(clip) ? 1 : 0);
}

void PlayerController::OnAilmentClipCompleted(AnimatedSprite* sprite, const Clip*) {
    if (life.disableAilmentAnimOnEnd) sprite->Alpha(0);
}

/// Squeezes the figure once, then shows the panic emotion.
void PlayerController::Entangled() {
    const auto stretch = [this](float factor) { EntangledEffect(factor); };
    TweenOptions back;
    back.delay = SQUEEZE_SECONDS;
    Tween::Value(figure->object, 1, entangledHeightMax, SQUEEZE_SECONDS, stretch);
    Tween::Value(figure->object, entangledHeightMax, 1, SQUEEZE_SECONDS, stretch, back);
    const auto panic = [this] {
        if (CurrentAilment() == StatusAilment::Entangle) onEmotion(Emotion::Panic);
    };
    CallLater(panic, SQUEEZE_SECONDS);
}

void PlayerController::EntangledEffect(float factor) { OnSpriteScaleYChanged(Sprite::PIXEL_PERFECT * factor); }

// ---- buffs

void PlayerController::AddStat(const StatInfo& statInfo) {
    if (!Enabled()) return;
    life.buffs.push_back(statInfo);
    ChangeStat(statInfo, true);
}

void PlayerController::RemoveStat(const StatInfo& statInfo) {
    if (Enabled() && RemoveReceivedBuff(life.buffs, statInfo)) ChangeStat(statInfo, false);
}

void PlayerController::ChangeStat(const StatInfo& statInfo, bool isGiven) {
    const BuffType type = statInfo.affectedStat;
    const float value = isGiven ? statInfo.increStatValue : -statInfo.increStatValue;
    if (const BuffStat* changed = BuffStat::Find(type, BuffStat::CharacterKind::Unit))
        changed->ApplyOrRemove(characterDetail, statInfo.increStatValue, isGiven);

    switch (type) {
        case BuffType::AttackRadius:
            life.modAttackRadius += value;
            break;
        case BuffType::Tankability:
            tankability += static_cast<int>(value);
            break;
        case BuffType::MovementSpeedPercent:
            life.buffMovementMultiplier *= BuffStat::FactorOf(statInfo.increStatValue, isGiven);
            ResetSpeed();
            break;
        case BuffType::Stun:
        case BuffType::Frost:
            Stun(isGiven);
            break;
        case BuffType::IsAttackAble:
            life.modIsUnitAttackAble = !isGiven || value != 0;
            if (isGiven) ResetHandlingEnemiesTarget();
            break;
        case BuffType::ForkAttack: {
            auto* fork = object->GetOrAdd<RangeForkAttackEnabler>();
            if (isGiven) {
                fork->MaxForkedTarget(static_cast<int>(statInfo.increStatValue));
                fork->OnGoingBuffPercent(statInfo.onGoingBuffPercent);
            }
            fork->Enabled(isGiven);
            break;
        }
        default:
            break;
    }
}

void PlayerController::Stun(bool isStunned) {
    life.stunCount += isStunned ? 1 : -1;
    // A stunned unit cannot evade.
    characterDetail.modEvadeRate += isStunned ? -1 : 1;
    characterDetail.modEvadeRate_range += isStunned ? -1 : 1;
    if (life.stunCount == 0 && !IsDead() && !IsMovingAway() && !IsBusy()) CurrentState(State::Idle);
}
