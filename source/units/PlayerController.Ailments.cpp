#include <algorithm>

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "records/BuffStats.h"
#include "units/EmotionController.h"
#include "units/PlayerController.h"
#include "units/RangeForkAttackEnabler.h"

namespace {
constexpr float HEALTH_DROP_INTERVAL_SECONDS = 1;
constexpr float ENTANGLED_MAX_STRETCH = 1.1f, ENTANGLED_STRETCH_SECONDS = 0.1f;
}  // namespace

// ---- ailments: one at a time

/// Gives the unit an ailment, or ends its present one if `ailment` is `Normal`. If the unit has this ailment already,
/// its time starts anew. If `detail` is null, the game's default values for this ailment are used.
void PlayerController::SetStatusAilment(StatusAilment ailment, const AilmentDetail* detail) {
    if (!Enabled()) return;  // the unit waits for its next summon, and must then appear without an ailment
    if (!detail) detail = MainController::GetAilmentDetailByType(ailment);
    if (ailment == StatusAilment::Normal) return EndAilment();
    if (!detail) return;

    const bool isNew = CurrentAilment() == StatusAilment::Normal;
    const bool hasOtherAilment = !isNew && ailment != CurrentAilment();
    if (hasOtherAilment) return;  // a unit can have only one ailment
    life.ailment = *detail;
    life.ailment.ailmentType = ailment;
    life.ailmentTimer = 0;
    if (!isNew) return;
    life.healthDropTimer = 0;
    // Plays the first clip of the ailment's effect, which stays visible until the ailment ends.
    PlayAilmentAnim_disable(life.ailment.ailmentStartAnim, life.ailment.ailmentAnimIsFloor, /*hideAtEnd=*/false);
    if (ailment == StatusAilment::Entangle) Entangled();
}

/// Ends the unit's ailment, and plays the last clip of its effect.
void PlayerController::EndAilment() {
    if (CurrentAilment() == StatusAilment::Normal) return;
    onEmotion(Emotion::None);  // hides the panic icon
    PlayAilmentAnim_disable(life.ailment.ailmentEndAnim, life.ailment.ailmentAnimIsFloor, /*hideAtEnd=*/true);
    ResetCurrentStatusAilment();

    // Recalculate all stats, but keep the present health and mana.
    const int presentHealth = CurrentHealth(), presentMana = characterDetail.mana;
    characterDetail.ResetCurrentState();
    characterDetail.health = std::min(presentHealth, OriginalHealth());  // never above the maximum
    characterDetail.mana = presentMana;

    RecalculateSpeed();                          // the speed is 0 if the ailment has held the unit
    if (!IsDead() && figure) figure->Color({});  // removes the tint
}

void PlayerController::ResetCurrentStatusAilment() { life.ailment = NoAilment(); }

/// Called in each frame. Takes health once a second if the ailment does so, and ends the ailment when its time is over.
void PlayerController::CheckStatusAilment() {
    if (CurrentAilment() == StatusAilment::Normal || IsDead()) return;
    life.ailmentTimer += Time::Delta();
    if (life.ailment.healthDrop > 0) {
        life.healthDropTimer += Time::Delta();
        if (life.healthDropTimer >= HEALTH_DROP_INTERVAL_SECONDS) {
            // When the summoner is hit, she also loses experience. An ailment only takes her health.
            DecrementHealth(life.ailment.healthDrop, /*keepExp=*/true);
            life.healthDropTimer = 0;
        }
    }
    const float durationSeconds = life.ailment.affectTime * (1 - characterDetail.AilmentResistance());
    if (life.ailmentTimer >= durationSeconds) EndAilment();
}

/// Plays a clip of the ailment's effect, on the ground or on the unit's body. With `hideAtEnd`, the effect disappears
/// when the clip has ended; hence `disable` in the name.
void PlayerController::PlayAilmentAnim_disable(const std::string& clip, bool isOnGround, bool hideAtEnd) {
    if (!ailmentSprite) return;
    life.disableAilmentAnimOnEnd = hideAtEnd;
    PlaceEffect(ailmentSprite, partsFacingLeft.ailment, isOnGround);
    ailmentSprite->Alpha(ailmentSprite->Play(clip) ? 1 : 0);
}

void PlayerController::OnAilmentClipCompleted(AnimatedSprite* sprite, const Clip*) {
    if (life.disableAilmentAnimOnEnd) sprite->Alpha(0);
}

/// Called when the unit gets entangled. Stretches its figure upwards and lets it shrink back. The panic icon appears
/// when the figure is at its highest.
void PlayerController::Entangled() {
    const auto setStretch = [this](float factor) { EntangledEffect(factor); };
    TweenOptions stretchBack;
    stretchBack.delay = ENTANGLED_STRETCH_SECONDS;
    Tween::Value(figure->object, 1, ENTANGLED_MAX_STRETCH, ENTANGLED_STRETCH_SECONDS, setStretch);
    Tween::Value(figure->object, ENTANGLED_MAX_STRETCH, 1, ENTANGLED_STRETCH_SECONDS, setStretch, stretchBack);
    const auto showPanic = [this] {
        const bool isStillEntangled = CurrentAilment() == StatusAilment::Entangle;
        if (isStillEntangled) onEmotion(Emotion::Panic);
    };
    CallLater(showPanic, ENTANGLED_STRETCH_SECONDS);
}

/// Stretches the figure to this multiple of its normal height.
void PlayerController::EntangledEffect(float factor) {
    const float scaleY = Sprite::PIXEL_PERFECT * factor;  // PIXEL_PERFECT is the scale of a sprite at its normal size
    OnSpriteScaleYChanged(scaleY);                        // gives the figure this scale
}

// ---- buffs

/// Applies a buff, which lasts until RemoveStat takes it back.
void PlayerController::AddStat(const StatInfo& statInfo) {
    if (!Enabled()) return;  // the unit waits for its next summon, and must then appear without buffs
    life.buffs.push_back(statInfo);
    ApplyOrRevertBuff(statInfo, /*isApplied=*/true);
}

void PlayerController::RemoveStat(const StatInfo& statInfo) {
    if (Enabled() && RemoveReceivedBuff(life.buffs, statInfo)) ApplyOrRevertBuff(statInfo, /*isApplied=*/false);
}

/// Applies a buff to the stat that it changes, or reverts it when the buff ends.
void PlayerController::ApplyOrRevertBuff(const StatInfo& statInfo, bool isApplied) {
    const BuffType type = statInfo.affectedStat;
    const float signedValue = isApplied ? statInfo.increStatValue : -statInfo.increStatValue;
    if (const BuffStat* buffedStat = BuffStat::Find(type, BuffStat::CharacterKind::Unit))
        buffedStat->ApplyOrRemove(characterDetail, statInfo.increStatValue, isApplied);

    switch (type) {
        case BuffType::AttackRadius:
            life.modAttackRadius += signedValue;
            break;
        case BuffType::Tankability:
            tankability += static_cast<int>(signedValue);
            break;
        case BuffType::MovementSpeedPercent:
            life.buffMovementMultiplier *= BuffStat::FactorOf(statInfo.increStatValue, isApplied);
            RecalculateSpeed();
            break;
        case BuffType::Stun:
        case BuffType::Frost:
            Stun(isApplied);
            break;
        case BuffType::IsAttackAble:
            // With the value 0, enemies cannot attack the unit while the buff lasts. They choose new targets.
            life.modIsUnitAttackAble = !isApplied || signedValue != 0;
            if (isApplied) ResetHandlingEnemiesTarget();
            break;
        case BuffType::ForkAttack: {
            auto* forkAttack = object->GetOrAdd<RangeForkAttackEnabler>();
            if (isApplied) {
                forkAttack->MaxForkedTarget(static_cast<int>(statInfo.increStatValue));
                forkAttack->OnGoingBuffPercent(statInfo.onGoingBuffPercent);
            }
            forkAttack->Enabled(isApplied);
            break;
        }
        default:
            break;
    }
}

/// Counts the effects that stun the unit. It is free again when the last of them has ended.
void PlayerController::Stun(bool isStunned) {
    life.stunCount += isStunned ? 1 : -1;
    const float evadeRateChange = isStunned ? -1 : 1;  // a stunned unit cannot evade; 1 is a rate of 100 percent
    characterDetail.modEvadeRate += evadeRateChange;
    characterDetail.modEvadeRate_range += evadeRateChange;
    if (life.stunCount == 0 && !IsDead() && !IsMovingAway() && !IsBusy()) CurrentState(State::Idle);
}
