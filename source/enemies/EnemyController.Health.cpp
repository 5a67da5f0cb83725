#include "enemies/EnemyController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Stalemate.h"
#include "core/DevManager.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "records/DamageInfo.h"
#include "units/UnitController.h"

// All changes of an enemy's health, and the effects that show them.

namespace {
constexpr float HURT_POSE_SECONDS = 0.2f;  // after the hurt clip, whose last frame stays visible
}

// ---- damage

/// Reduces the enemy's health by this amount, regardless of its defence, and shows the hit. With an amount of 0, the
/// enemy only notices its attacker.
void EnemyController::DecrementHealth(int amount, PlayerController* attacker, bool isRangeAttack,
                                      const std::string& effectName, bool isFloorEffect) {
    if (!Enabled() || !GameController::GameLoaded() || enemyDetail.health <= 0) return;
    // The enemy notices its attacker.
    int attackerSide = 0;  // 1: the attacker is on the right, -1: on the left
    if (attacker) {
        onAttacked();
        const bool isTower = attacker->UnitComp() && attacker->UnitComp()->IsTowerNPC();
        if (!isTower) {  // enemies do not turn against towers
            const vec3 attackerPosition = FigureSpacing::PointToFace(object, attacker->object);
            attackerSide = Helper::ViewDirectionXZ(object->Position(), attackerPosition);
            NoticeAttacker(attacker);
        }
        LetChasersAttack();  // if its group is chasing the summoner, the group attacks now
    }
    if (amount <= 0) return;

    // It loses health. Some enemies always keep at least 1.
    enemyDetail.health -= amount;
    Stalemate::CheckForProgress();  // when a fight makes no progress for long, nobody can heal any more
    const bool isImmortalActor = HasRole(EnemySpecialRole::Actor) && life.spawn->actorIsImmortal;
    const bool isImmortal = isImmortalActor || life.immortal || DevManager::EnemyIsImmortal();
    const bool cannotBeAttacked = !life.isActivated && !IsAttackable();  // it is still hidden, for example
    if (isImmortal || cannotBeAttacked) enemyDetail.health = std::max(enemyDetail.health, 1);
    CheckHealthAndDeathTriggers();

    // The player sees the hit.
    onDecrementHealth(HealthRatio());
    ShowHurtFace();
    PlayHitEffect(attackerSide, effectName, isFloorEffect);
    ReportReceivedDamage(amount, attacker, isRangeAttack);
    ShowHealth();
    if (enemyDetail.health > 0) return;
    CheckAndSpawnItem(attacker);  // it may drop an item
    KillThisEnemy();
}

/// Makes the enemy fight its attacker if no other available unit is nearer. An enemy that already fights a unit other
/// than the summoner keeps its target.
void EnemyController::NoticeAttacker(PlayerController* attacker) {
    const PlayerController* target = Target();
    if ((!life.curTarget || (target && target->IsSummoner())) && FindNearestAvailableUnit() == attacker)
        ChangeTarget(attacker);
}

/// Lets the group stop its chase along the path and attack.
void EnemyController::LetChasersAttack() {
    if (!HasSpawnMode(EnemySpawnMode::Chaser)) return;
    const Enemies comrades = Comrades();
    if (life.state == State::Chaser) FindTarget();
    for (EnemyController* comrade : comrades)
        if (comrade->life.state == State::Chaser) comrade->FindTarget();
}

/// Applies the damage of a spell or a weapon. The enemy may dodge it, and its defence lessens it. A negative value
/// heals.
void EnemyController::ReduceHealth(const DamageInfo& damageInfo) {
    if (!Enabled()) return;
    int amount = static_cast<int>(damageInfo.damage);
    if (amount < 0) return IncrementHealth(-amount);
    if (amount > 0)
        amount = AttackModifier(amount, damageInfo.damageType, damageInfo.isRangeAttack, damageInfo.ableToDodge);
    PlayerController* attacker = damageInfo.attacker ? damageInfo.attacker->Get<PlayerController>() : nullptr;
    // Abilities that react to melee attacks must ignore this damage.
    DecrementHealth(amount, attacker, /*isRangeAttack=*/true);
}

/// Heals the enemy. Does nothing if it is dead, or if the fight has come to a standstill.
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

/// Plays a hurt clip, unless the enemy is occupied with something else. Except for traps, the enemy must be in a fight.
void EnemyController::ShowHurtFace() {
    if (IsCastingSpell() || IsPlayingCustomAnimation() || ActorIsActing() || combatType == CombatType::Static) return;
    if (combatType == CombatType::Trap) return PlayHurtAnim();
    if (IsBattling() && !life.engaging && !hurtAnims.empty() && !life.isHurtFace) Start(HurtFace());
}

/// Plays the next one of the hurt clips.
Sequence EnemyController::HurtFace() {
    Hold hurting(this, life.isHurtFace);  // isHurtFace is true until this sequence ends
    const std::string clip = hurtAnims[static_cast<std::size_t>(life.hurtFaceCount) % hurtAnims.size()];
    ++life.hurtFaceCount;
    if (!HasClip(clip)) co_return;
    PlayAnim(clip, /*startsAtRandomFrame=*/false);
    co_await Seconds(ClipLength(clip) + HURT_POSE_SECONDS);
    if (!figure->IsPlaying()) PlayAnim(idleAnim, /*startsAtRandomFrame=*/true);  // no attack has begun since
}

/// Stops the enemy for a moment, and shows the effect of a hit, turned away from the attacker.
void EnemyController::PlayHitEffect(int attackerSide, const std::string& effectName, bool isFloorEffect) {
    if (!hitEffect) return;
    CanMove(false);
    Helper::SetActive(hitEffect, false);
    TurnHitEffectAwayFrom(attackerSide);
    if (!IsAmbushing()) ShowHitEffect(effectName, isFloorEffect);
}
