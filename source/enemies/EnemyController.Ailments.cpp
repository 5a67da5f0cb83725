#include "enemies/EnemyController.h"

#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "records/BuffStats.h"

// An enemy has at most one ailment, and any number of buffs.

// ---- ailments

/// Gives the enemy an ailment, such as being poisoned, unless it already has one. `StatusAilment::Normal` ends the
/// present ailment instead. If `detail` is null, the ailment has its default values.
void EnemyController::SetStatusAilment(StatusAilment ailmentType, const AilmentDetail* detail) {
    const bool isInBattle = Enabled();
    if (!isInBattle) return;

    const bool hasAilment = GetStatusAilment() != StatusAilment::Normal;
    if (ailmentType == StatusAilment::Normal) {
        if (hasAilment) EndAilment();
        return;
    }
    if (hasAilment) return;

    // Start the new ailment.
    if (!detail) detail = MainController::GetAilmentDetailByType(ailmentType);
    if (!detail || detail->ailmentType == StatusAilment::Normal) return;
    life.ailment = *detail;
    life.ailmentTimer = 0;

    // Place its effect on the ground or on the body. The place on the body stays the same when the figure turns round.
    const vec3 placeOnBody = partsFacingLeft.ailment;
    const bool isShownOnGround = life.ailment.ailmentAnimIsFloor;
    if (ailmentSprite) PlaceEffect(ailmentSprite, placeOnBody, isShownOnGround);
}

/// Ends the ailment. The lost health stays lost.
void EnemyController::EndAilment() {
    life.ailment = NoAilment();
    life.ailmentTimer = 0;
    Helper::SetActive(ailmentSprite, false);
    const int health = enemyDetail.health;
    enemyDetail.ResetCurrentState();  // calculates all values anew, even the health; buffs stay
    enemyDetail.health = health;
}

/// Called in every frame. Applies the effects of the ailment, and ends it when its time is over.
void EnemyController::CheckStatusAilment() {
    if (GetStatusAilment() == StatusAilment::Normal || IsDead()) return;
    const float previousTimer = life.ailmentTimer;
    life.ailmentTimer += Time::Delta();
    const int damageTicks = static_cast<int>(life.ailmentTimer) - static_cast<int>(previousTimer);  // one per second
    if (damageTicks > 0 && life.ailment.healthDrop > 0) {
        DecrementHealth(life.ailment.healthDrop * damageTicks, /*attacker=*/nullptr, /*isRangeAttack=*/false,
                        /*effectName=*/"");
        if (enemyDetail.health <= 0) return;
    }
    if (life.ailmentTimer >= life.ailment.affectTime) return EndAilment();

    if (life.curTarget) SetFacingScale(FigureSpacing::PointToFace(object, life.curTarget));  // turns to the target
    ShowAilment();
    if (!life.ailment.canMove) CurrentState(State::None);  // the enemy does nothing until the ailment ends
    if (!life.ailment.canAttack) StopBattle();
    const bool isHindered = !life.ailment.canMove || !life.ailment.canAttack;
    if (isHindered) TargetSurroundPos(nullptr);  // releases the battle point next to the target
}

/// Plays the ailment's effect. When the effect begins, a stunned or frozen enemy also plays its hurt clip.
void EnemyController::ShowAilment() {
    if (!ailmentSprite) return;
    const bool isImmobilized = GetStatusAilment() == StatusAilment::Stun || GetStatusAilment() == StatusAilment::Frost;
    if (!Helper::IsActive(ailmentSprite)) {
        Helper::SetActive(ailmentSprite, true);
        if (isImmobilized && !hurtAnims.empty()) PlayAnim(hurtAnims.front(), /*startsAtRandomFrame=*/false);
    }
    // Each ailment has a clip with its name. `PlayOnce` does not start it again while it is playing.
    Helper::PlayOnce(ailmentSprite, ToText(GetStatusAilment()));
}

// ---- buffs

void EnemyController::AddStat(const StatInfo& statInfo) {
    const bool immobilizes = statInfo.affectedStat == BuffType::Stun || statInfo.affectedStat == BuffType::Frost;
    if (!IsOn() || (immobilizes && (isBoss || enemyDetail.health <= 0))) return;
    life.buffs.push_back(statInfo);
    ApplyOrRevertBuff(statInfo, /*isApplied=*/true);
}

void EnemyController::RemoveStat(const StatInfo& statInfo) {
    if (IsOn() && RemoveReceivedBuff(life.buffs, statInfo)) ApplyOrRevertBuff(statInfo, /*isApplied=*/false);
}

/// Applies a buff, or takes its effect back when it ends.
void EnemyController::ApplyOrRevertBuff(const StatInfo& statInfo, bool isApplied) {
    const float value = statInfo.increStatValue;
    // Most buffs just change one number in `enemyDetail`.
    if (const BuffStat* changedStat = BuffStat::Find(statInfo.affectedStat, BuffStat::CharacterKind::Enemy))
        return changedStat->ApplyOrRemove(enemyDetail, value, isApplied);

    switch (statInfo.affectedStat) {
        case BuffType::MovementSpeedPercent:
            life.buffSpeedMultiplier *= BuffStat::FactorOf(value, isApplied);
            return;
        case BuffType::Stun:
            return isApplied ? ApplyStunStatBuff() : ApplyRemoveStunStat();
        case BuffType::Frost:  // a stun during which the figure does not move at all
            isApplied ? ApplyStunStatBuff() : ApplyRemoveStunStat();
            return Freeze(isApplied);
        case BuffType::IsAttackAble: {  // with the value 0, units cannot attack the enemy until the buff ends
            const bool isProtected = isApplied && value == 0;
            return ModIsUnitAttackAble(!isProtected);
        }
        default:
            // All other buffs do not change the enemy. But when such a buff ends, the enemy's ailment ends, too.
            if (!isApplied) SetStatusAilment(StatusAilment::Normal);
    }
}

/// Stuns the enemy. Several stuns can overlap. They are counted, and the enemy acts again when all of them have ended.
void EnemyController::ApplyStunStatBuff() {
    if (!hurtAnims.empty()) {
        PlayAnim(hurtAnims.front(), /*startsAtRandomFrame=*/false);
        // While this clip plays, hits do not start other hurt clips.
        life.customAnimation.Stop();
        life.customAnimation = Start(SetIsPlayingCustomAnimation(ClipLength(hurtAnims.front())));
    }
    ++life.stunCount;
    if (life.stunCount > 1) return;  // the enemy is already stunned
    StopBattle();
    CurrentState(State::Stun);
    enemyDetail.mtpEvadeRate = enemyDetail.mtpEvadeRate_range = 0;  // multipliers: a stunned enemy cannot dodge
}

/// Ends one stun. The enemy acts again when no other stun is left.
void EnemyController::ApplyRemoveStunStat() {
    if (--life.stunCount > 0) return;
    enemyDetail.mtpEvadeRate = enemyDetail.mtpEvadeRate_range = 1;
    if (enemyDetail.health > 0) CurrentState(State::MoveToTarget);
}

/// Stops or continues the enemy's clip.
void EnemyController::Freeze(bool isFrozen) {
    life.pauseAnimator = isFrozen;
    if (!figure) return;
    if (isFrozen)
        figure->Pause();
    else
        figure->Resume();
}

/// Prevents hurt clips from interrupting the present clip for some seconds.
Sequence EnemyController::SetIsPlayingCustomAnimation(float duration) {
    Hold playing(this, life.isPlayingCustomAnimation);
    co_await Seconds(duration);
}
