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

/// Called when an attack clip reaches its hit. The unit heals, shoots or hits its target.
void PlayerController::LandBlow(const Blow& blow) {
    // Shots run on the battle, because they must land even if the unit has fallen.
    GameController* battle = GameController::gameController;

    if (ActiveSkill_Heal* healSkill = HealSkill()) {
        // Abilities react to heals, too.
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

    // The attack has dealt no damage. The player reads "Miss" if the attack was inaccurate and the enemy never dodges.
    // In all other cases he reads "Dodge".
    const bool showsDodge = blow.isAccurate || enemy->enemyDetail.EvadeRate() > 0;
    ShowMissOrDodge(enemy, showsDodge);
}

/// Fires a shot at the enemy, and applies its result when it lands.
Sequence PlayerController::Battle_RangeAttack(Blow blow) {
    // The enemy may have moved since the attack began.
    if (blow.enemy && EnemyIsInRange(blow.enemy, ActiveAttackRadius())) blow.aimPoint = blow.enemy->object->Position();

    // A hit lands on the enemy's body, not at its feet. A miss lands beside the aim point.
    vec3 shotEnd = ShotEndPosition(blow);
    if (blow.damage > 0 && blow.enemy) shotEnd.z += waistHeight;

    float secondsToHit =
        BulletController::FlightTime(this, blow.aimPoint, characterDetail.AttackSpeed(), ActiveAttackRadius());
    const bool enemyIsAlive = blow.enemy && blow.enemy->enemyDetail.health > 0;
    const bool showsProjectile = projectileInfo.hasProjectile && enemyIsAlive;
    if (showsProjectile) {
        const vec3 shotStart = GetShootPosDir(ViewDirection(blow.aimPoint));
        const float startDelay =
            FireProjectile(shotStart, shotEnd, blow.enemy, secondsToHit, /*willHit=*/blow.damage > 0);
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

/// Damages the other enemies around the target of an attack.
void PlayerController::Battle_SplashDamage(const Blow& blow) {
    if (splashDamageRadius <= 0 || blow.damage <= 0) return;

    const EnemyController* target = blow.enemy;
    const bool isTargetInReach = target && EnemyIsInRange(target, ActiveAttackRadius());
    const vec3 center = isTargetInReach ? target->object->Position() : blow.aimPoint;
    const int splashDamage = Helper::round(characterDetail.SplashDamagePercentage() * static_cast<float>(blow.damage));
    for (EnemyController* enemy : EnemyController::GetActiveEnemies(center, splashDamageRadius)) {
        if (enemy == target) continue;
        enemy->DecrementHealth(splashDamage, this, /*isRangeAttack=*/true);  // even after a melee attack
        OnAttackOpponent(enemy->object);
    }
}

// ---- attacks on an obstacle

/// Applies the result of an attack to the obstacle: damage or a miss. Used for melee attacks and for shots.
void PlayerController::Battle_MeleeAttack_Obstacle(const Blow& blow) {
    if (blow.damage <= 0)
        return HitDisplayController::DisplayHitMessage(this, Message::Miss, MESSAGE_OFFSET_ABOVE_HEALTH_BAR);
    ShowCritical(blow);
    if (blow.obstacle) blow.obstacle->DecrementHealth(blow.damage);
}

/// Fires a shot at the obstacle, and applies its result when it lands.
Sequence PlayerController::Battle_RangeAttack_Obstacle(Blow blow) {
    const vec3 shotEnd = ShotEndPosition(blow);  // a miss lands beside the obstacle
    float secondsToHit =
        BulletController::FlightTime(this, blow.aimPoint, characterDetail.AttackSpeed(), ActiveAttackRadius());
    const bool showsProjectile = projectileInfo.hasProjectile && blow.obstacle && blow.obstacle->Health() > 0;
    if (showsProjectile) {
        const vec3 shotStart = GetShootPosDir(ViewDirection(blow.aimPoint));
        const float startDelay =
            FireProjectile(shotStart, shotEnd, /*enemy=*/nullptr, secondsToHit, /*willHit=*/blow.damage > 0);
        secondsToHit += startDelay;
    }
    co_await Seconds(secondsToHit);

    if (blow.damage > 0) MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    Battle_MeleeAttack_Obstacle(blow);  // shots damage an obstacle like melee attacks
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
    const bool landsOnGround = !willHit && fliesInArc;
    projectile->isMiss = landsOnGround;  // an arrow then sticks in the ground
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
