#include "enemies/EnemyController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/BaseActiveSkill.h"
#include "enemies/EnemyBlow.h"
#include "engine/draw/Animator.h"
#include "things/BulletController.h"
#include "things/HitDisplayController.h"
#include "units/SummonerController.h"

// The effect of an attack: at once, or when the shot has arrived.

namespace {
constexpr float MISS_DISTANCE = 5;  // how far beside the target a shot lands that misses
}  // namespace

/// Called when the clip of an attack reaches a hit. Uses the skill, fires a projectile that hits the target later, or
/// hits the target at once.
void EnemyController::LandBlow(const Blow& blow) {
    if (blow.skill) return blow.skill->UseSkill(blow.damage);
    if (!blow.target) return;
    const bool attacksOutOfBush = IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised);
    if (attacksOutOfBush) ShakeBush(/*withFallingLeaves=*/false);
    if (!projectileInfo.hasProjectile) return AttackTarget(blow);
    const float secondsUntilHit = FireProjectile(blow);
    Start(AttackTargetWait(blow, secondsUntilHit));
}

/// Shows the projectile of an attack, and returns after how many seconds the attack hits.
float EnemyController::FireProjectile(const Blow& blow) {
    const bool appearsAtTarget = projectileInfo.type == ProjectileInfo::Type::DirectSpawn;  // it does not fly
    vec3 end = blow.target->object->Position();
    const bool fliesPastTarget = blow.damage <= 0 && !appearsAtTarget;
    if (fliesPastTarget) {
        const bool passesOnLeft = Chance::IntBelow(0, 2) != 0;
        end.x += passesOnLeft ? -MISS_DISTANCE : MISS_DISTANCE;
    } else {
        end.z += waistHeight;  // on the target's body, not at its feet; z points up on the screen
    }

    const float maxFlightSeconds = enemyDetail.AttackSpeed();
    const float flightSeconds =
        BulletController::FlightTime(this, end, maxFlightSeconds, /*attackRange=*/ActiveAttackRadius());
    const bool isProjectileVisible = blow.isRanged || appearsAtTarget;
    if (!isProjectileVisible) return flightSeconds;  // a melee attack: only the delay counts
    const vec3 start = (shootPos ? shootPos.Get() : object)->Position();
    BulletController* projectile = BulletController::Fire(this, start, blow.target->object, end, flightSeconds);
    const float muzzleFlashSeconds = projectile ? projectile->bulletSpawnTime() : 0;  // comes before the flight
    return flightSeconds + muzzleFlashSeconds;
}

/// Applies an attack when its projectile has arrived, unless the target has left the battle by then.
Sequence EnemyController::AttackTargetWait(Blow blow, float flightSeconds) {
    co_await Seconds(flightSeconds);
    if (blow.target) AttackTarget(blow);
}

/// Applies an attack that has reached its target: damage or a miss, and an ailment.
void EnemyController::AttackTarget(Blow blow) {
    PlayerController* target = blow.target;
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    if (target->IsSummoner()) SummonerController::DamageShield(object);  // her shield flashes
    onBlow(blow);                                  // abilities of the enemy can change the attack now
    const bool isHealer = HealSkill() != nullptr;  // its attacks heal enemies, so one without damage is no miss
    if (blow.damage >= 1)
        DealDamage(blow);
    else if (!isHealer)
        ShowMissOrDodge(blow);
    if (blow.ailment.ailmentType != StatusAilment::Normal)
        target->SetStatusAilment(blow.ailment.ailmentType, &blow.ailment);
}

/// Damages the target, and all units around it if the enemy deals splash damage. Abilities are told of one hit on the
/// target for each damaged unit.
void EnemyController::DealDamage(const Blow& blow) {
    PlayerController* target = blow.target;
    OnAttackOpponent(target->object);
    const bool hasOwnHitEffect = projectileInfo.hasProjectile && !projectileInfo.hitEffectName.empty();
    if (hasOwnHitEffect)
        target->DecrementHealth(blow.damage, this, blow.isRanged, projectileInfo.hitEffectName,
                                /*isEffectOnGround=*/false);
    else
        target->DecrementHealth(blow.damage, this, blow.isRanged);
    if (blow.isCritical) HitDisplayController::DisplayHitMessage(this, HitDisplayController::HitMessage::Critical);
    if (splashDamageRadius <= 0) return;

    const int splashDamage = Helper::round(enemyDetail.SplashDamagePercentage() * static_cast<float>(blow.damage));
    const vec3 splashCentre = target->object->Position();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) {
        if (unit == target || !AddMaths::IsInRange(unit->object->Position(), splashCentre, splashDamageRadius))
            continue;
        unit->DecrementHealth(splashDamage, this, blow.isRanged, "Hit", /*isEffectOnGround=*/false);
        OnAttackOpponent(target->object);
    }
}

/// Called when an attack has dealt no damage. Shows one of two words:
///
/// - "Miss" above the enemy: the attack was inaccurate, and the target never dodges.
/// - "Dodge" above the target: in all other cases, even if the target's defence has absorbed the damage.
void EnemyController::ShowMissOrDodge(const Blow& blow) {
    PlayerController* target = blow.target;
    const bool hasMissed = !blow.isAccurate && target->characterDetail.EvadeRate() <= 0;
    if (hasMissed)
        HitDisplayController::DisplayHitMessage(this, HitDisplayController::HitMessage::Miss);
    else
        HitDisplayController::DisplayHitMessage(target, HitDisplayController::HitMessage::Dodge);
}
