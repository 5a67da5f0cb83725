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
constexpr float MISS_DISTANCE = 5;
}  // namespace

/// Called when the clip of an attack reaches a hit. A projectile hits the target later.
void EnemyController::LandBlow(const Blow& blow) {
    if (blow.skill) return blow.skill->UseSkill(blow.damage);
    if (!blow.target) return;
    if (IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised)) ShakeBush(/*withFallingLeaves=*/false);
    if (projectileInfo.hasProjectile)
        Start(AttackTargetWait(blow, FireProjectile(blow)));
    else
        AttackTarget(blow);
}

/// Fires a projectile. Returns the seconds until it hits.
float EnemyController::FireProjectile(const Blow& blow) {
    using Type = ProjectileInfo::Type;
    vec3 end = blow.target->object->Position();
    if (blow.damage > 0 || projectileInfo.type == Type::DirectSpawn)
        end.z += waistHeight;
    else
        end.x += Chance::IntBelow(0, 2) ? -MISS_DISTANCE : MISS_DISTANCE;

    const float flightSeconds =
        BulletController::FlightTime(this, end, enemyDetail.AttackSpeed(), ActiveAttackRadius());
    if (!blow.isRanged && projectileInfo.type != Type::DirectSpawn)
        return flightSeconds;  // in melee no projectile is shown
    const vec3 start = (shootPos ? shootPos.Get() : object)->Position();
    BulletController* projectile = BulletController::Fire(this, start, blow.target->object, end, flightSeconds);
    return projectile ? flightSeconds + projectile->bulletSpawnTime() : flightSeconds;
}

Sequence EnemyController::AttackTargetWait(Blow blow, float flightSeconds) {
    co_await Seconds(flightSeconds);
    if (blow.target) AttackTarget(blow);
}

/// Applies an attack that has reached its target: damage or a miss, and an ailment.
void EnemyController::AttackTarget(Blow blow) {
    PlayerController* target = blow.target;
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    if (target->IsSummoner()) SummonerController::DamageShield(object);
    onBlow(blow);
    if (blow.damage >= 1)
        DealDamage(blow);
    else if (!HealSkill())
        ShowMissOrDodge(blow);
    if (blow.ailment.ailmentType != StatusAilment::Normal)
        target->SetStatusAilment(blow.ailment.ailmentType, &blow.ailment);
}

/// Damages the target, and all units around it if the enemy deals splash damage.
void EnemyController::DealDamage(const Blow& blow) {
    PlayerController* target = blow.target;
    OnAttackOpponent(target->object);
    if (projectileInfo.hasProjectile && !projectileInfo.hitEffectName.empty())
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
        OnAttackOpponent(target->object);  // once for each unit, but always with the main target
    }
}

/// Shows "Dodge" above the target or "Miss" above the enemy.
void EnemyController::ShowMissOrDodge(const Blow& blow) {
    PlayerController* target = blow.target;
    if (blow.isAccurate || target->characterDetail.EvadeRate() > 0)
        HitDisplayController::DisplayHitMessage(target, HitDisplayController::HitMessage::Dodge);
    else
        HitDisplayController::DisplayHitMessage(this, HitDisplayController::HitMessage::Miss);
}
