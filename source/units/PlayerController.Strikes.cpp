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
    // Shots are started on the battle instead of the unit, so that they land even if the unit has fallen meanwhile.
    GameController* battle = GameController::gameController;
    if (ActiveSkill_Heal* healSkill = HealSkill()) {
        // Abilities react to a heal as they do to an attack.
        for (const PlayerController* healedUnit : healSkill->UseSkill(this)) OnAttackOpponent(healedUnit->object);
    } else if (!IsBattling() || !CanAttackWithAilment()) {
        return;  // the attack has been interrupted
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
    if (!enemy) return Battle_SplashDamage(blow);  // the target is gone, but others may stand there
    TryCauseAilment(enemy);                        // even if the attack misses; shots only do so if they hit
    if (blow.damage > 0) return DealDamage(blow, meleeHitEffect, meleeHitEffectIsFloor);
    // If the enemy is able to dodge, a miss is shown as a dodge, too.
    const bool showsDodge = blow.isAccurate || enemy->enemyDetail.EvadeRate() > 0;
    ShowMissOrDodge(enemy, showsDodge);
}

/// Fires a shot at the enemy, and applies its result when it lands.
Sequence PlayerController::Battle_RangeAttack(Blow blow) {
    // The enemy may have moved since the attack began. If it has left the range, the shot goes to where it was.
    if (blow.enemy && EnemyIsInRange(blow.enemy, ActiveAttackRadius())) blow.aimPoint = blow.enemy->object->Position();
    vec3 shotEnd = ShotEndPosition(blow);
    if (blow.damage > 0 && blow.enemy) shotEnd.z += waistHeight;  // a hit lands on the body, a miss on the ground

    float secondsToHit =
        BulletController::FlightTime(this, blow.aimPoint, characterDetail.AttackSpeed(), ActiveAttackRadius());
    // If the enemy has just fallen, no projectile is shown. But the shot can still hurt others near this point.
    const bool showsProjectile = projectileInfo.hasProjectile && blow.enemy && blow.enemy->enemyDetail.health > 0;
    if (showsProjectile) {
        const vec3 shotStart = GetShootPosDir(ViewDirection(blow.aimPoint));
        const float startDelay = FireProjectile(shotStart, shotEnd, blow.enemy, secondsToHit, blow.damage > 0);
        secondsToHit += startDelay;
        const Shot shot{blow.enemy, blow.damage, blow.sound, shotStart, shotEnd};
        OnShootingProjectile(this, shot);  // a buff may add shots at other enemies
    }
    co_await Seconds(secondsToHit);
    LandShot(blow);
}

/// Applies the result of a shot that has landed: damage, a miss or a dodge.
void PlayerController::LandShot(const Blow& blow) {
    EnemyController* enemy = blow.enemy;
    if (blow.damage <= 0) {
        if (enemy) ShowMissOrDodge(enemy, /*isDodged=*/blow.isAccurate);  // accurate, but without damage
        return;
    }
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    ShowCritical(blow);
    if (!enemy) return Battle_SplashDamage(blow);  // the target is gone, but others may stand there
    TryCauseAilment(enemy);
    DealDamage(blow, projectileInfo.hitEffectName, /*isEffectOnGround=*/false);
}

/// Gives the enemy the ailment that this unit's attacks cause, if there is one, with a chance of `passiveSkillChances`
/// percent.
void PlayerController::TryCauseAilment(EnemyController* enemy) const {
    const bool causesAilment = passiveSkillAilment.ailmentType != StatusAilment::Normal;
    if (causesAilment && passiveSkillChances >= static_cast<float>(Chance::IntBelow(0, 100)))
        enemy->SetStatusAilment(passiveSkillAilment.ailmentType, &passiveSkillAilment);
}

/// Damages the enemy that the attack has hit, and the enemies around it if the unit deals splash damage.
void PlayerController::DealDamage(const Blow& blow, const std::string& effect, bool isEffectOnGround) {
    EnemyController* enemy = blow.enemy;  // blow.enemy may be null after the damage
    enemy->DecrementHealth(blow.damage, this, blow.isRanged, effect, isEffectOnGround);
    OnAttackOpponent(enemy->object);
    Battle_SplashDamage(blow);
}

/// Damages all other enemies around the enemy that the attack has hit. If that enemy is gone or has left the unit's
/// range, damages the enemies around the point at which the unit has aimed.
void PlayerController::Battle_SplashDamage(const Blow& blow) {
    if (splashDamageRadius <= 0 || blow.damage <= 0) return;
    const EnemyController* hitEnemy = blow.enemy;
    const bool isInReach = hitEnemy && EnemyIsInRange(hitEnemy, ActiveAttackRadius());
    const vec3 center = isInReach ? hitEnemy->object->Position() : blow.aimPoint;
    const int splashDamage = Helper::round(characterDetail.SplashDamagePercentage() * static_cast<float>(blow.damage));
    for (EnemyController* enemy : EnemyController::GetActiveEnemies(center, splashDamageRadius)) {
        if (enemy == hitEnemy) continue;
        // Splash damage counts as a ranged attack, even if the unit has attacked in melee.
        enemy->DecrementHealth(splashDamage, this, /*isRangeAttack=*/true);
        OnAttackOpponent(enemy->object);
    }
}

// ---- attacks on an obstacle

/// Applies the result of an attack to the obstacle: damage or a miss. Used for melee attacks and for shots that land.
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
    Battle_MeleeAttack_Obstacle(blow);  // also deals the damage of shots
}

// ---- projectiles and messages

/// Returns where a shot lands. A miss lands to the left or right of its target.
vec3 PlayerController::ShotEndPosition(const Blow& blow) {
    const float missOffsetX = Chance::IntBelow(0, 2) ? -Shot::MISS_DISTANCE : Shot::MISS_DISTANCE;
    return blow.aimPoint + vec3(blow.damage > 0 ? 0 : missOffsetX, 0, 0);
}

/// Fires a projectile at an enemy, or at a point if `enemy` is null. Returns the seconds until the projectile leaves
/// the muzzle.
float PlayerController::FireProjectile(vec3 from, vec3 to, const EnemyController* enemy, float flightSeconds,
                                       bool willHit) const {
    BulletController* projectile =
        BulletController::Fire(this, from, enemy ? enemy->object : nullptr, to, flightSeconds);
    if (!projectile) return 0;
    const bool fliesInArc = projectileInfo.type == ProjectileInfo::Type::Float;
    projectile->isMiss = !willHit && fliesInArc;  // then an arrow sticks in the ground
    const float muzzleFlashSeconds = projectile->bulletSpawnTime();
    return muzzleFlashSeconds / 2;  // most projectiles leave the muzzle in the middle of the flash
}

vec3 PlayerController::GetShootPosDir(int direction) const {
    return object->Position() + vec3(direction < 0 ? partsFacingLeft.shootPos.x : -partsFacingLeft.shootPos.x,
                                     partsFacingLeft.shootPos.y, partsFacingLeft.shootPos.z);
}

void PlayerController::ShowCritical(const Blow& blow) const {
    if (blow.damage > 0 && blow.isCritical)
        HitDisplayController::DisplayHitMessage(this, Message::Critical, MESSAGE_OFFSET_ABOVE_HEALTH_BAR);
}

/// Shows "Dodge" above the enemy, or "Miss" above this unit.
void PlayerController::ShowMissOrDodge(const EnemyController* enemy, bool isDodged) const {
    if (isDodged)
        HitDisplayController::DisplayHitMessage(enemy, Message::Dodge);
    else
        HitDisplayController::DisplayHitMessage(this, Message::Miss);
}
