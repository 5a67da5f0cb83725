#include "units/PlayerController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "things/BulletController.h"
#include "things/HitDisplayController.h"
#include "things/ObstacleController.h"
#include "units/ActiveSkill_Heal.h"

namespace {
using Message = HitDisplayController::HitMessage;
constexpr vec3 MESSAGE_OFFSET_ABOVE_HEALTH_BAR{0, 0, 5};
}  // namespace

/// Called when an attack clip reaches its hit. A healer heals. Other units hit the target in melee, or fire a shot at
/// it.
void PlayerController::LandBlow(const Blow& blow) {
    // A shot in the air belongs to the battle, so that it lands even if the unit is gone.
    GameController* battle = GameController::gameController;
    if (ActiveSkill_Heal* healSkill = HealSkill()) {
        // Abilities react to a heal as they do to an attack.
        for (const PlayerController* healedUnit : healSkill->UseSkill(this)) OnAttackOpponent(healedUnit->object);
    } else if (!IsBattling() || !CanAttackWithAilment()) {
        return;
    } else if (blow.obstacle) {
        if (blow.isRanged)
            battle->Start(Battle_RangeAttack_Obstacle(blow));
        else
            Battle_MeleeAttack_Obstacle(blow);
    } else if (blow.isRanged) {
        battle->Start(Battle_RangeAttack(blow));
    } else {
        Battle_MeleeAttack(blow);
    }
}

// ---- attacks on an enemy

/// Applies the result of a melee attack to the enemy: damage, a miss or a dodge.
void PlayerController::Battle_MeleeAttack(const Blow& blow) {
    ShowCritical(blow);
    EnemyController* enemy = blow.enemy;
    if (!enemy) return Battle_SplashDamage(blow);  // splash damage does not need the target
    TryCauseAilment(enemy);
    if (blow.damage > 0)
        DealDamage(blow, meleeHitEffect, meleeHitEffectIsFloor);
    else
        ShowMissOrDodge(enemy, blow.isAccurate || enemy->enemyDetail.EvadeRate() > 0);
}

/// Fires a shot at the enemy, and applies its result when it lands.
Sequence PlayerController::Battle_RangeAttack(Blow blow) {
    if (blow.enemy && EnemyIsInRange(blow.enemy, ActiveAttackRadius())) blow.aimPoint = blow.enemy->object->Position();
    vec3 shotEnd = ShotEndPosition(blow);
    if (blow.damage > 0 && blow.enemy) shotEnd.z += waistHeight;

    float secondsToHit =
        BulletController::FlightTime(this, blow.aimPoint, characterDetail.AttackSpeed(), ActiveAttackRadius());
    if (projectileInfo.hasProjectile && blow.enemy && blow.enemy->enemyDetail.health > 0) {
        const vec3 shotStart = GetShootPosDir(ViewDirection(blow.aimPoint));
        const float startDelay = FireProjectile(shotStart, shotEnd, blow.enemy, secondsToHit, blow.damage > 0);
        secondsToHit += startDelay;
        const Shot shot{blow.enemy, blow.damage, blow.sound, shotStart, shotEnd};
        OnShootingProjectile(this, shot);
    }
    co_await Seconds(secondsToHit);
    LandShot(blow);
}

/// Applies the result of a shot that has landed: damage, a miss or a dodge.
void PlayerController::LandShot(const Blow& blow) {
    EnemyController* enemy = blow.enemy;
    if (blow.damage <= 0) {
        if (enemy) ShowMissOrDodge(enemy, blow.isAccurate);
        return;
    }
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    ShowCritical(blow);
    if (!enemy) return Battle_SplashDamage(blow);
    TryCauseAilment(enemy);
    DealDamage(blow, projectileInfo.hitEffectName, /*isEffectOnGround=*/false);
}

void PlayerController::TryCauseAilment(EnemyController* enemy) const {
    if (passiveSkillAilment.ailmentType != StatusAilment::Normal &&
        passiveSkillChances >= static_cast<float>(Chance::IntBelow(0, 100)))
        enemy->SetStatusAilment(passiveSkillAilment.ailmentType, &passiveSkillAilment);
}

void PlayerController::DealDamage(const Blow& blow, const std::string& effect, bool isEffectOnGround) {
    EnemyController* enemy = blow.enemy;  // blow.enemy may be null after the damage
    enemy->DecrementHealth(blow.damage, this, blow.isRanged, effect, isEffectOnGround);
    OnAttackOpponent(enemy->object);
    Battle_SplashDamage(blow);
}

/// Damages all other enemies around the point that the attack has hit.
void PlayerController::Battle_SplashDamage(const Blow& blow) {
    if (splashDamageRadius <= 0 || blow.damage <= 0) return;
    const EnemyController* hitEnemy = blow.enemy;
    const bool isInReach = hitEnemy && EnemyIsInRange(hitEnemy, ActiveAttackRadius());
    const vec3 center = isInReach ? hitEnemy->object->Position() : blow.aimPoint;
    const int splashDamage = Helper::round(characterDetail.SplashDamagePercentage() * static_cast<float>(blow.damage));
    for (EnemyController* enemy : EnemyController::GetActiveEnemies(center, splashDamageRadius)) {
        if (enemy == hitEnemy) continue;
        enemy->DecrementHealth(splashDamage, this, /*isRangeAttack=*/true);
        OnAttackOpponent(enemy->object);
    }
}

// ---- attacks on an obstacle

/// Applies the result of a melee attack or a shot to the obstacle: damage or a miss.
void PlayerController::Battle_MeleeAttack_Obstacle(const Blow& blow) {
    if (blow.damage <= 0)
        return HitDisplayController::DisplayHitMessage(this, Message::Miss, MESSAGE_OFFSET_ABOVE_HEALTH_BAR);
    ShowCritical(blow);
    if (blow.obstacle) blow.obstacle->DecrementHealth(blow.damage);
}

/// Fires a shot at the obstacle, and applies its result when it lands.
Sequence PlayerController::Battle_RangeAttack_Obstacle(Blow blow) {
    const vec3 shotEnd = ShotEndPosition(blow);
    float secondsToHit =
        BulletController::FlightTime(this, blow.aimPoint, characterDetail.AttackSpeed(), ActiveAttackRadius());
    if (projectileInfo.hasProjectile && blow.obstacle && blow.obstacle->Health() > 0) {
        const vec3 shotStart = GetShootPosDir(ViewDirection(blow.aimPoint));
        const float startDelay = FireProjectile(shotStart, shotEnd, /*enemy=*/nullptr, secondsToHit, blow.damage > 0);
        secondsToHit += startDelay;
    }
    co_await Seconds(secondsToHit);
    if (blow.damage > 0) MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    Battle_MeleeAttack_Obstacle(blow);  // deals the damage, for shots too
}

// ---- projectiles and messages

/// Returns where a shot lands. A miss lands to the left or right of its target.
vec3 PlayerController::ShotEndPosition(const Blow& blow) {
    const float missOffsetX = Chance::IntBelow(0, 2) ? -Shot::MISS_DISTANCE : Shot::MISS_DISTANCE;
    return blow.aimPoint + vec3(blow.damage > 0 ? 0 : missOffsetX, 0, 0);
}

/// Fires a projectile. Returns the seconds by which its start animation delays the hit.
float PlayerController::FireProjectile(vec3 from, vec3 to, const EnemyController* enemy, float flightSeconds,
                                       bool willHit) const {
    BulletController* projectile =
        BulletController::Fire(this, from, enemy ? enemy->object : nullptr, to, flightSeconds);
    if (!projectile) return 0;
    projectile->isMiss = !willHit && projectileInfo.type == ProjectileInfo::Type::Float;
    return projectile->bulletSpawnTime() / 2;
}

vec3 PlayerController::GetShootPosDir(int direction) const {
    return object->Position() + vec3(direction < 0 ? partsFacingLeft.shootPos.x : -partsFacingLeft.shootPos.x,
                                     partsFacingLeft.shootPos.y, partsFacingLeft.shootPos.z);
}

void PlayerController::ShowCritical(const Blow& blow) const {
    if (blow.damage > 0 && blow.isCritical)
        HitDisplayController::DisplayHitMessage(this, Message::Critical, MESSAGE_OFFSET_ABOVE_HEALTH_BAR);
}

void PlayerController::ShowMissOrDodge(const EnemyController* enemy, bool isDodged) const {
    if (isDodged)
        HitDisplayController::DisplayHitMessage(enemy, Message::Dodge);
    else
        HitDisplayController::DisplayHitMessage(this, Message::Miss);
}
