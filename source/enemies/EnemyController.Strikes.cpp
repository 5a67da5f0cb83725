#include "enemies/EnemyController.h"
#include "battlefield/ElbowRoom.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/ActiveSkill_AoE.h"
#include "enemies/ActiveSkill_Reinforcement.h"
#include "enemies/PassiveSkill_AilmentAttack.h"
#include "enemies/PassiveSkill_Lifesteal.h"
#include "engine/draw/Animator.h"
#include "things/BulletController.h"
#include "things/HitDisplayController.h"
#include "units/ActiveSkill_Heal.h"
#include "units/SummonerController.h"

// What a blow does when it lands: at once, or when the shot has arrived.

namespace {
constexpr vec3 OVER_A_BAR{0, 0, 2};
constexpr float HITS_THE_BODY = 5, MISSES_BY = 5;

void ShowMessage(HitDisplayController::HitMessage message, vec3 bar, const AnimatedSprite* over) {
    HitDisplayController::DisplayHitMessage(bar + OVER_A_BAR, over ? over->SortingOrder() : 0, message, nullptr);
}
}  // namespace

void EnemyController::Land(const Blow& blow) {
    if (blow.skill == ActiveSkill::Reinforcement) return parts.reinforcement->UseSkill();
    if (blow.skill == ActiveSkill::AoE) return parts.aoe->UseSkill(blow.amount);
    if (!blow.target) return;
    if (IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised)) ShakeBush(false);
    if (projectileInfo.hasProjectile)
        Start(AttackTargetWait(blow, Fire(blow)));
    else
        AttackTarget(blow);
}

/// Answers when the shot arrives.
float EnemyController::Fire(const Blow& blow) {
    using Type = ProjectileInfo::Type;
    const vec3 start = (shootPos ? shootPos.Get() : object)->Position() + ElbowRoom::Aside(object);
    vec3 end = blow.target->object->Position();
    if (blow.amount > 0 || projectileInfo.type == Type::DirectSpawn)
        end.z += HITS_THE_BODY;
    else
        end.x += Chance::Whole(0, 2) ? -MISSES_BY : MISSES_BY;

    const float reach = ActiveAttackRadius();
    float flight = enemyDetail.AttackSpeed();
    if (projectileInfo.type == Type::MoveStraight)
        flight *= AddMaths::Ellipse2d(end, object->Position(), reach, reach * Const::IsoPercentage, true);
    end += ElbowRoom::Aside(blow.target->object);
    BulletController* shot = nullptr;
    if (projectileInfo.type == Type::DirectSpawn)
        BulletController::FireSpawn(projectileInfo.bulletType, end, projectileInfo.disableDelay);
    else if (blow.isRanged && projectileInfo.type == Type::MoveStraight)
        shot = BulletController::FireStraight(projectileInfo.bulletType, start, end, flight);
    else if (blow.isRanged && projectileInfo.type == Type::Float)
        shot = BulletController::FireCurve(projectileInfo.bulletType, start, end, projectileInfo.floatHeight, flight);
    return shot ? flight + shot->bulletSpawnTime() : flight;
}

Sequence EnemyController::AttackTargetWait(Blow blow, float flight) {
    co_await Seconds(flight);
    if (blow.target) AttackTarget(blow);
}

void EnemyController::AttackTarget(const Blow& blow) {
    PlayerController* target = blow.target;
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    if (target->IsSummoner()) SummonerController::DamageShield(object);
    if (parts.heal) {
        parts.heal->UseSkill(this);
        AttackOpponentEventHandler(object, target->object);
    }
    if (blow.amount >= 1)
        Wound(blow);
    else if (!parts.heal)
        ShowMiss(blow);

    if (blow.ailment.ailmentType != StatusAilment::Normal)
        target->SetStatusAilment(blow.ailment.ailmentType, &blow.ailment);
    else
        PassiveSkill_AilmentAttack::UseSkill(this, target);
}

void EnemyController::Wound(const Blow& blow) {
    PlayerController* target = blow.target;
    PassiveSkill_Lifesteal::UseSkill(this, blow.amount);
    AttackOpponentEventHandler(object, target->object);
    if (projectileInfo.hasProjectile && !projectileInfo.hitEffectName.empty())
        target->DecrementHealth(blow.amount, this, blow.isRanged, projectileInfo.hitEffectName, false);
    else
        target->DecrementHealth(blow.amount, this, blow.isRanged);
    if (blow.isCritical) ShowMessage(HitDisplayController::HitMessage::Critical, HealthBarSliderPos(), Sprite());
    if (splashDamageRadius <= 0) return;

    const int splash = Helper::round(enemyDetail.SplashDamagePercentage() * static_cast<float>(blow.amount));
    const vec3 middle = target->object->Position();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) {
        if (unit == target || !IsInEllipse(unit->object->Position(), middle, splashDamageRadius)) continue;
        unit->DecrementHealth(splash, this, blow.isRanged, "Hit", false);
        AttackOpponentEventHandler(object, target->object);
    }
}

void EnemyController::ShowMiss(const Blow& blow) {
    PlayerController* target = blow.target;
    if (blow.isAccurate || target->characterDetail.EvadeRate() > 0)
        ShowMessage(HitDisplayController::HitMessage::Dodge, target->HealthBarSliderPos(), target->Sprite());
    else
        ShowMessage(HitDisplayController::HitMessage::Miss, HealthBarSliderPos(), Sprite());
}
