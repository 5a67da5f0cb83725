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
constexpr float MISSES_BY = 5;
}  // namespace

void EnemyController::Land(const Blow& blow) {
    if (blow.skill) return blow.skill->UseSkill(blow.amount);
    if (!blow.target) return;
    if (IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised)) ShakeBush(false);
    if (projectileInfo.hasProjectile)
        Start(AttackTargetWait(blow, Fire(blow)));
    else
        AttackTarget(blow);
}

/// Fires a projectile. Returns the seconds until it hits.
float EnemyController::Fire(const Blow& blow) {
    using Type = ProjectileInfo::Type;
    vec3 end = blow.target->object->Position();
    if (blow.amount > 0 || projectileInfo.type == Type::DirectSpawn)
        end.z += waistHeight;
    else
        end.x += Chance::IntBelow(0, 2) ? -MISSES_BY : MISSES_BY;

    const float flight = BulletController::FlightTime(this, end, enemyDetail.AttackSpeed(), ActiveAttackRadius());
    if (!blow.isRanged && projectileInfo.type != Type::DirectSpawn) return flight;  // nothing visible flies
    const vec3 start = (shootPos ? shootPos.Get() : object)->Position();
    BulletController* shot = BulletController::Fire(this, start, blow.target->object, end, flight);
    return shot ? flight + shot->bulletSpawnTime() : flight;
}

Sequence EnemyController::AttackTargetWait(Blow blow, float flight) {
    co_await Seconds(flight);
    if (blow.target) AttackTarget(blow);
}

void EnemyController::AttackTarget(Blow blow) {
    PlayerController* target = blow.target;
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    if (target->IsSummoner()) SummonerController::DamageShield(object);
    onBlow(blow);
    if (blow.amount >= 1)
        Wound(blow);
    else if (!HealSkill())
        ShowMiss(blow);
    if (blow.ailment.ailmentType != StatusAilment::Normal)
        target->SetStatusAilment(blow.ailment.ailmentType, &blow.ailment);
}

void EnemyController::Wound(const Blow& blow) {
    PlayerController* target = blow.target;
    OnAttackOpponent(target->object);
    if (projectileInfo.hasProjectile && !projectileInfo.hitEffectName.empty())
        target->DecrementHealth(blow.amount, this, blow.isRanged, projectileInfo.hitEffectName, false);
    else
        target->DecrementHealth(blow.amount, this, blow.isRanged);
    if (blow.isCritical) HitDisplayController::DisplayHitMessage(this, HitDisplayController::HitMessage::Critical);
    if (splashDamageRadius <= 0) return;

    const int splash = Helper::round(enemyDetail.SplashDamagePercentage() * static_cast<float>(blow.amount));
    const vec3 middle = target->object->Position();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) {
        if (unit == target || !AddMaths::IsInRange(unit->object->Position(), middle, splashDamageRadius)) continue;
        unit->DecrementHealth(splash, this, blow.isRanged, "Hit", false);
        OnAttackOpponent(target->object);
    }
}

void EnemyController::ShowMiss(const Blow& blow) {
    PlayerController* target = blow.target;
    if (blow.isAccurate || target->characterDetail.EvadeRate() > 0)
        HitDisplayController::DisplayHitMessage(target, HitDisplayController::HitMessage::Dodge);
    else
        HitDisplayController::DisplayHitMessage(this, HitDisplayController::HitMessage::Miss);
}
