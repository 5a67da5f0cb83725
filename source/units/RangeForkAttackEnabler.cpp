#include "units/RangeForkAttackEnabler.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(RangeForkAttackEnabler);

namespace {
/// Returns where a shot lands that misses this point.
vec3 MissPositionBeside(vec3 point) {
    constexpr float DISTANCE = PlayerController::Shot::MISS_DISTANCE;
    return point + vec3(Chance::IntBelow(0, 2) ? DISTANCE : -DISTANCE, 0, 0);
}

float AngleInDegrees(vec3 vertex, vec3 a, vec3 b) {
    const float cosine = glm::dot(Helper::DirectionXZ(vertex, a), Helper::DirectionXZ(vertex, b));
    return glm::degrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
}

/// Returns the other enemies that the shooter can reach, the nearest first.
std::vector<EnemyController*> OtherEnemiesInReach(const PlayerController& shooter, const EnemyController* target) {
    const vec3 origin = shooter.object->Position();
    const float radius = shooter.AttackRadius();
    const auto distance = [origin](const EnemyController* enemy) {
        return glm::distance(enemy->object->Position(), origin);
    };
    auto enemies = EnemyController::GetActiveEnemiesExceptTrap(origin, radius);
    std::erase_if(enemies, [&](const EnemyController* enemy) { return enemy == target || distance(enemy) > radius; });
    std::ranges::stable_sort(enemies, {}, distance);
    return enemies;
}
}  // namespace

void RangeForkAttackEnabler::OnGoingBuffPercent(int percent) { onGoingBuffPercent = std::clamp(percent, 0, 100); }

void RangeForkAttackEnabler::OnEnabled() {
    if (auto* unit = object->Get<PlayerController>())
        Helper::AddOnce(unit->OnShootingProjectile, this, &RangeForkAttackEnabler::OnShootingProjectile);
}
void RangeForkAttackEnabler::OnDisabled() {
    if (auto* unit = object->Get<PlayerController>())
        unit->OnShootingProjectile.Remove(this, &RangeForkAttackEnabler::OnShootingProjectile);
}

/// Called when the unit shoots. Each other enemy in reach is shot at, too, with a chance of `onGoingBuffPercent`
/// percent, until `maxForkCount` enemies have been tried.
void RangeForkAttackEnabler::OnShootingProjectile(PlayerController* shooter, const PlayerController::Shot& shot) {
    const float flightSeconds = shooter->characterDetail.AttackSpeed();
    std::vector<LifeRef<EnemyController>> targets;
    int damage = shot.damage;
    int forkCount = 0;
    for (EnemyController* enemy : OtherEnemiesInReach(*shooter, shot.enemy)) {
        if (forkCount >= maxForkCount) break;
        if (!ZemHelper::TrueOrFalse(onGoingBuffPercent)) {
            ++forkCount;  // a failed chance counts as well
            continue;
        }
        vec3 forkEnd = enemy->object->Position();
        if (damage == 0) forkEnd = MissPositionBeside(forkEnd);
        // If one fork misses, none of them deals damage.
        const bool isMiss = Chance::Between(0, 1) > shooter->characterDetail.Accuracy();
        if (isMiss) {
            damage = 0;
            forkEnd = MissPositionBeside(forkEnd);
        }
        if (AngleInDegrees(shot.from, shot.to, forkEnd) > maxForkAngle) continue;
        shooter->FireProjectile(shot.from, forkEnd, enemy, flightSeconds, !isMiss);
        MainController::PlayAudio_SoundEffect(shot.sound, -shooter->Sprite()->ClipTime());  // the clip has begun
        targets.push_back(enemy);
        ++forkCount;
    }
    if (!targets.empty())
        Start(DamageEnemies(targets, static_cast<int>(damageMtp * static_cast<float>(damage)), flightSeconds));
}

/// Deals the damage when the projectiles land.
Sequence RangeForkAttackEnabler::DamageEnemies(std::vector<LifeRef<EnemyController>> enemies, int damage,
                                               float flightSeconds) {
    co_await Seconds(flightSeconds);
    auto* shooter = object->Get<PlayerController>();
    for (EnemyController* enemy : enemies) {
        if (!enemy) continue;
        enemy->DecrementHealth(damage, shooter, /*isRangeAttack=*/true, shooter->projectileInfo.hitEffectName);
        shooter->OnAttackOpponent(enemy->object);
    }
}
