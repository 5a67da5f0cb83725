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
constexpr vec3 HIGH_OVER_ITS_BAR{0, 0, 5};
}  // namespace

void PlayerController::Land(const Blow& blow) {
    // A shot in the air belongs to the battle, so that it lands even if the unit is gone.
    GameController* battle = GameController::gameController;
    if (ActiveSkill_Heal* heals = HealSkill()) {
        for (const PlayerController* healed : heals->UseSkill(this)) OnAttackOpponent(healed->object);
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

void PlayerController::Battle_MeleeAttack(const Blow& blow) {
    ShowCritical(blow);
    EnemyController* enemy = blow.enemy;
    if (!enemy) return Battle_SplashDamage(blow);  // splash damage does not need the target
    CauseAilment(enemy);
    if (blow.amount > 0)
        Wound(blow, meleeHitEffect, meleeHitEffectIsFloor);
    else
        ShowMiss(enemy, blow.isAccurate || enemy->enemyDetail.EvadeRate() > 0);
}

Sequence PlayerController::Battle_RangeAttack(Blow blow) {
    if (blow.enemy && EnemyIsInRange(blow.enemy, ActiveAttackRadius())) blow.aim = blow.enemy->object->Position();
    vec3 to = EndOfShot(blow);
    if (blow.amount > 0 && blow.enemy) to.z += waistHeight;

    float flight = BulletController::FlightTime(this, blow.aim, characterDetail.AttackSpeed(), ActiveAttackRadius());
    if (projectileInfo.hasProjectile && blow.enemy && blow.enemy->enemyDetail.health > 0) {
        const vec3 from = GetShootPosDir(ViewDirection(blow.aim));
        flight += Fire(from, to, blow.enemy, flight, blow.amount > 0);
        const Shot shot{blow.enemy, blow.amount, blow.sound, from, to};
        OnShootingProjectile(this, shot);
    }
    co_await Seconds(flight);
    HitByShot(blow);
}

void PlayerController::HitByShot(const Blow& blow) {
    EnemyController* enemy = blow.enemy;
    if (blow.amount <= 0) {
        if (enemy) ShowMiss(enemy, blow.isAccurate);
        return;
    }
    MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    ShowCritical(blow);
    if (!enemy) return Battle_SplashDamage(blow);
    CauseAilment(enemy);
    Wound(blow, projectileInfo.hitEffectName, false);
}

void PlayerController::CauseAilment(EnemyController* enemy) const {
    if (passiveSkillAilment.ailmentType != StatusAilment::Normal &&
        passiveSkillChances >= static_cast<float>(Chance::IntBelow(0, 100)))
        enemy->SetStatusAilment(passiveSkillAilment.ailmentType, &passiveSkillAilment);
}

void PlayerController::Wound(const Blow& blow, const std::string& effect, bool isFloor) {
    EnemyController* enemy = blow.enemy;  // blow.enemy may be null after the damage
    enemy->DecrementHealth(blow.amount, this, blow.isRanged, effect, isFloor);
    OnAttackOpponent(enemy->object);
    Battle_SplashDamage(blow);
}

void PlayerController::Battle_SplashDamage(const Blow& blow) {
    if (splashDamageRadius <= 0 || blow.amount <= 0) return;
    const EnemyController* struck = blow.enemy;
    const bool isThere = struck && EnemyIsInRange(struck, ActiveAttackRadius());
    const vec3 middle = isThere ? struck->object->Position() : blow.aim;
    const int amount = Helper::round(characterDetail.SplashDamagePercentage() * static_cast<float>(blow.amount));
    for (EnemyController* enemy : EnemyController::GetActiveEnemies(middle, splashDamageRadius)) {
        if (enemy == struck) continue;
        enemy->DecrementHealth(amount, this, true);
        OnAttackOpponent(enemy->object);
    }
}

// ---- attacks on an obstacle

void PlayerController::Battle_MeleeAttack_Obstacle(const Blow& blow) {
    if (blow.amount <= 0) return HitDisplayController::DisplayHitMessage(this, Message::Miss, HIGH_OVER_ITS_BAR);
    ShowCritical(blow);
    if (blow.obstacle) blow.obstacle->DecrementHealth(blow.amount);
}

Sequence PlayerController::Battle_RangeAttack_Obstacle(Blow blow) {
    const vec3 to = EndOfShot(blow);
    float flight = BulletController::FlightTime(this, blow.aim, characterDetail.AttackSpeed(), ActiveAttackRadius());
    if (projectileInfo.hasProjectile && blow.obstacle && blow.obstacle->Health() > 0)
        flight += Fire(GetShootPosDir(ViewDirection(blow.aim)), to, nullptr, flight, blow.amount > 0);
    co_await Seconds(flight);
    if (blow.amount > 0) MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    Battle_MeleeAttack_Obstacle(blow);
}

// ---- projectiles and messages

/// Returns where a shot lands. A miss lands to the left or right of its target.
vec3 PlayerController::EndOfShot(const Blow& blow) {
    const float side = Chance::IntBelow(0, 2) ? -Shot::LANDS_BESIDE : Shot::LANDS_BESIDE;
    return blow.aim + vec3(blow.amount > 0 ? 0 : side, 0, 0);
}

float PlayerController::Fire(vec3 from, vec3 to, const EnemyController* enemy, float flight, bool hits) const {
    BulletController* shot = BulletController::Fire(this, from, enemy ? enemy->object : nullptr, to, flight);
    if (!shot) return 0;
    shot->isMiss = !hits && projectileInfo.type == ProjectileInfo::Type::Float;
    return shot->bulletSpawnTime() / 2;
}

vec3 PlayerController::GetShootPosDir(int direction) const {
    return object->Position() + vec3(direction < 0 ? partsFacingLeft.shootPos.x : -partsFacingLeft.shootPos.x,
                                     partsFacingLeft.shootPos.y, partsFacingLeft.shootPos.z);
}

void PlayerController::ShowCritical(const Blow& blow) const {
    if (blow.amount > 0 && blow.isCritical)
        HitDisplayController::DisplayHitMessage(this, Message::Critical, HIGH_OVER_ITS_BAR);
}

void PlayerController::ShowMiss(const EnemyController* enemy, bool hasDodged) const {
    if (hasDodged)
        HitDisplayController::DisplayHitMessage(enemy, Message::Dodge);
    else
        HitDisplayController::DisplayHitMessage(this, Message::Miss);
}
