#include "enemies/EnemyController.h"
#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Standstill.h"
#include "core/DevManager.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "records/DamageInfo.h"
#include "units/UnitController.h"

// All changes of an enemy's health, and the effects that show them.

namespace {
constexpr float HURT_POSE_SECONDS = 0.2f;  // seconds in the hurt pose after the clip
}

// ---- damage

void EnemyController::DecrementHealth(int amount, PlayerController* attacker, bool isRangeAttack,
                                      const std::string& effectName, bool isFloorEffect) {
    if (!Enabled() || !GameController::GameLoaded() || enemyDetail.health <= 0) return;
    int attackerSide = 0;
    if (attacker) {
        onAttacked();
        if (!(attacker->UnitComp() && attacker->UnitComp()->IsTowerNPC())) {
            attackerSide =
                Helper::ViewDirectionXZ(object->Position(), FigureSpacing::PointToFace(object, attacker->object));
            NoticeAttacker(attacker);
        }
        LetChasersAttack();
    }
    if (amount <= 0) return;

    enemyDetail.health -= amount;
    Stalemate::CheckForProgress();
    // An enemy that cannot be attacked cannot die.
    const bool isImmortalActor = HasRole(EnemySpecialRole::Actor) && life.spawn->actorIsImmortal;
    const bool cannotDie =
        isImmortalActor || life.immortal || DevManager::EnemyIsImmortal() || (!life.isActivated && !IsAttackable());
    if (cannotDie) enemyDetail.health = std::max(enemyDetail.health, 1);
    CheckLossTriggers();

    onDecrementHealth(HealthRatio());
    ShowHurtFace();
    PlayHitEffect(attackerSide, effectName, isFloorEffect);
    ReportReceivedDamage(amount, attacker, isRangeAttack);
    ShowHealth();
    if (enemyDetail.health > 0) return;
    CheckAndSpawnItem(attacker);
    KillThisEnemy();
}

/// Makes the enemy fight its attacker if it has no other target than the summoner.
void EnemyController::NoticeAttacker(PlayerController* attacker) {
    const PlayerController* target = Target();
    if ((!life.curTarget || (target && target->IsSummoner())) && FindNearestAvailableUnit() == attacker)
        ChangeTarget(attacker);
}

void EnemyController::LetChasersAttack() {
    if (!HasSpawnMode(EnemySpawnMode::Chaser)) return;
    const Enemies comrades = Comrades();
    if (life.state == State::Chaser) FindTarget();
    for (EnemyController* comrade : comrades)
        if (comrade->life.state == State::Chaser) comrade->FindTarget();
}

void EnemyController::ReduceHealth(const DamageInfo& damageInfo) {
    if (!Enabled()) return;
    int amount = static_cast<int>(damageInfo.damage);
    if (amount < 0) return IncrementHealth(-amount);
    if (amount > 0)
        amount = AttackModifier(amount, damageInfo.damageType, damageInfo.isRangeAttack, damageInfo.ableToDodge);
    PlayerController* attacker = damageInfo.attacker ? damageInfo.attacker->Get<PlayerController>() : nullptr;
    DecrementHealth(amount, attacker, true);
}

/// Does nothing if the enemy is dead.
void EnemyController::IncrementHealth(int amount) {
    if (enemyDetail.health <= 0 || Stalemate::HasBegun()) return;
    enemyDetail.health = std::min(enemyDetail.health + amount, enemyDetail.Health());
    ShowHealth();
}

float EnemyController::HealthRatio() {
    return static_cast<float>(enemyDetail.health) / static_cast<float>(enemyDetail.Health());
}

/// Updates the health bar. While the enemy is in ambush, the bar does not change until it comes out.
void EnemyController::ShowHealth() {
    if (healthBar && !IsAmbushing())
        healthBar->UpdateSlider(static_cast<float>(enemyDetail.health), static_cast<float>(enemyDetail.Health()));
}

// ---- effects

void EnemyController::ShowHurtFace() {
    if (IsCastingSpell() || IsPlayingCustomAnimation() || ActorIsActing() || combatType == CombatType::Static) return;
    if (combatType == CombatType::Trap) return PlayHurtAnim();
    if (IsBattling() && !life.engaging && !hurtAnims.empty() && !life.isHurtFace) Start(HurtFace());
}

/// Plays the hurt clips in turn.
Sequence EnemyController::HurtFace() {
    Hold hurting(this, life.isHurtFace);
    const std::string clip = hurtAnims[static_cast<std::size_t>(life.hurtFaceCount) % hurtAnims.size()];
    ++life.hurtFaceCount;
    if (!HasClip(clip)) co_return;
    PlayAnim(clip, false);
    co_await Seconds(ClipLength(clip) + HURT_POSE_SECONDS);
    if (!figure->IsPlaying()) PlayAnim(idleAnim, true);
}

void EnemyController::PlayHitEffect(int attackerSide, const std::string& effectName, bool isFloorEffect) {
    if (!hitEffect) return;
    CanMove(false);
    Helper::SetActive(hitEffect, false);
    TurnHitEffectAwayFrom(attackerSide);
    if (!IsAmbushing()) ShowHitEffect(effectName, isFloorEffect);
}
