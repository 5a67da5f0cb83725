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
/// Returns where a shot lands that misses this point: to its left or right.
vec3 MissPositionBeside(vec3 point) {
    constexpr float DISTANCE = PlayerController::Shot::MISS_DISTANCE;
    return point + vec3(Chance::IntBelow(0, 2) ? DISTANCE : -DISTANCE, 0, 0);
}

/// Returns the angle at `vertex` between the directions to `a` and `b`.
float AngleInDegrees(vec3 vertex, vec3 a, vec3 b) {
    const float cosine = glm::dot(Helper::DirectionXZ(vertex, a), Helper::DirectionXZ(vertex, b));
    return glm::degrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
}

/// Returns the enemies that the shooter can reach, without its target and without traps, the nearest first.
std::vector<EnemyController*> OtherEnemiesInReach(const PlayerController& shooter, const EnemyController* target) {
    const vec3 origin = shooter.object->Position();
    const float radius = shooter.AttackRadius();
    const auto distance = [origin](const EnemyController* enemy) {
        return glm::distance(enemy->object->Position(), origin);
    };
    auto enemies = EnemyController::GetActiveEnemiesExceptTrap(origin, radius);
    // GetActiveEnemiesExceptTrap ignores the height, which `distance` counts.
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

/// Called when the unit shoots. Also fires up to `maxForkCount` forks, which are additional shots at other enemies.
void RangeForkAttackEnabler::OnShootingProjectile(PlayerController* shooter, const PlayerController::Shot& shot) {
    // For a ranged unit, this stat is the longest flight time of its shots.
    const float flightSeconds = shooter->characterDetail.AttackSpeed();
    std::vector<LifeRef<EnemyController>> targets;
    int forkDamage = shot.damage;  // the same for all forks: one miss makes all of them harmless
    int usedForkCount = 0;
    for (EnemyController* enemy : OtherEnemiesInReach(*shooter, shot.enemy)) {
        if (usedForkCount >= maxForkCount) break;
        const bool isForkLost = !ZemHelper::TrueOrFalse(onGoingBuffPercent);
        if (isForkLost) {
            ++usedForkCount;
            continue;
        }

        vec3 forkEnd = enemy->object->Position();
        const bool isHarmless = forkDamage == 0;  // because the shot or an earlier fork has not hit
        if (isHarmless) forkEnd = MissPositionBeside(forkEnd);
        const bool isMiss = Chance::Between(0, 1) > shooter->characterDetail.Accuracy();
        if (isMiss) {
            forkDamage = 0;  // even if this fork is not fired, because it would be too far aside
            forkEnd = MissPositionBeside(forkEnd);
        }
        const bool isTooFarAside = AngleInDegrees(shot.from, shot.to, forkEnd) > maxForkAngle;
        if (isTooFarAside) continue;  // the next enemy gets this fork

        const bool sticksInGround = isMiss;  // a fork that is only harmless disappears when it lands
        shooter->FireProjectile(shot.from, forkEnd, enemy, flightSeconds, /*willHit=*/!sticksInGround);
        // The negative delay skips the beginning of the sound.
        MainController::PlayAudio_SoundEffect(shot.sound, -shooter->Sprite()->ClipTime());
        targets.push_back(enemy);
        ++usedForkCount;
    }
    if (!targets.empty())
        Start(DamageEnemies(targets, static_cast<int>(damageMtp * static_cast<float>(forkDamage)), flightSeconds));
}

/// Waits until the forks land, then damages the enemies at which the unit has shot.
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
