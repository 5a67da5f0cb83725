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
constexpr vec3 HIGH_OVER_ITS_BAR{0, 0, 5};
}  // namespace

void PlayerController::Land(const Blow& blow) {
    if (ActiveSkill_Heal* heals = HealSkill()) {
        for (const PlayerController* healed : heals->UseSkill(this)) OnAttackOpponent(healed->object);
    } else if (!IsBattling() || !CanAttackWithAilment()) {
        return;
    } else if (blow.isRanged) {
        // Once it flies it needs nobody.
        GameController::gameController->Start(Battle_RangeAttack(blow));
    } else {
        Hit(blow);
    }
}

Sequence PlayerController::Battle_RangeAttack(Blow blow) {
    if (blow.enemy && EnemyIsInRange(blow.enemy, ActiveAttackRadius())) blow.aim = blow.enemy->object->Position();
    const int side = Chance::Whole(0, 2) ? -1 : 1;
    vec3 to = blow.aim;
    if (blow.amount <= 0)
        to.x += Shot::LANDS_BESIDE * static_cast<float>(side);
    else if (blow.enemy)
        to.z += waistHeight;

    float flight = BulletController::FlightTime(this, blow.aim, characterDetail.AttackSpeed(), ActiveAttackRadius());
    const vec3 from = GetShootPosDir(ViewDirection(blow.aim));
    const bool isWorthIt =
        blow.enemy ? blow.enemy->enemyDetail.health > 0 : blow.obstacle && blow.obstacle->Health() > 0;
    if (projectileInfo.hasProjectile && isWorthIt) {
        flight += Fire(from, to, blow.enemy, flight, blow.amount > 0);
        const Shot shot{blow.enemy, blow.amount, blow.sound, from, to};
        if (blow.enemy) OnShootingProjectile(this, shot);
    }
    co_await Seconds(flight);
    Hit(blow);
}

float PlayerController::Fire(vec3 from, vec3 to, const EnemyController* enemy, float flight, bool hits) const {
    BulletController* shot = BulletController::Fire(this, from, enemy ? enemy->object : nullptr, to, flight);
    if (!shot) return 0;
    shot->isMiss = !hits && projectileInfo.type == ProjectileInfo::Type::Float;
    return shot->bulletSpawnTime() / 2;
}

vec3 PlayerController::GetShootPosDir(int direction) const {
    return object->Position() +
           vec3(direction < 0 ? left.shootPos.x : -left.shootPos.x, left.shootPos.y, left.shootPos.z);
}

// ---- where it lands

void PlayerController::Hit(const Blow& blow) {
    using Message = HitDisplayController::HitMessage;
    if (blow.amount > 0 && blow.isRanged) MainController::PlayAudio_SoundEffect(blow.sound + "_Hit");
    if (blow.amount > 0 && blow.isCritical)
        HitDisplayController::DisplayHitMessage(this, Message::Critical, HIGH_OVER_ITS_BAR);
    if (blow.obstacle) {
        if (blow.amount > 0)
            blow.obstacle->DecrementHealth(blow.amount);
        else
            HitDisplayController::DisplayHitMessage(this, Message::Miss, HIGH_OVER_ITS_BAR);
        return;
    }

    EnemyController* enemy = blow.enemy;
    if (!enemy) return Battle_SplashDamage(blow);  // it bursts all the same
    if ((blow.amount > 0 || !blow.isRanged) && passiveSkillAilment.ailmentType != StatusAilment::Normal &&
        passiveSkillChances >= static_cast<float>(Chance::Whole(0, 100)))
        enemy->SetStatusAilment(passiveSkillAilment.ailmentType, &passiveSkillAilment);
    if (blow.amount > 0) {
        const std::string& effect = blow.isRanged ? projectileInfo.hitEffectName : meleeHitEffect;
        const bool isFloor = !blow.isRanged && meleeHitEffectIsFloor;
        enemy->DecrementHealth(blow.amount, this, blow.isRanged, effect, isFloor);
        OnAttackOpponent(enemy->object);
        Battle_SplashDamage(blow);
    } else if (blow.isAccurate || (!blow.isRanged && enemy->enemyDetail.EvadeRate() > 0)) {
        HitDisplayController::DisplayHitMessage(enemy, Message::Dodge);
    } else {
        HitDisplayController::DisplayHitMessage(this, Message::Miss);
    }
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
