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

/// Called when the unit shoots. Also fires up to `maxForkCount` forks: additional shots at other enemies, the nearest
/// first.
///
/// All forks deal the same damage. If the unit's own shot or one of the forks does not hit, no fork deals any damage.
void RangeForkAttackEnabler::OnShootingProjectile(PlayerController* shooter, const PlayerController::Shot& shot) {
    const float flightSeconds = shooter->characterDetail.AttackSpeed();  // for shots, this stat is a flight time
    int damageOfAllForks = shot.damage;                                  // 0 if the unit's own shot does not hit
    std::vector<LifeRef<EnemyController>> targets;
    int usedForkCount = 0;
    for (EnemyController* enemy : OtherEnemiesInReach(*shooter, shot.enemy)) {
        if (usedForkCount >= maxForkCount) break;

        // Chance decides whether the fork is fired at all. If not, this fork is lost, and counts as used.
        const bool isFired = ZemHelper::TrueOrFalse(onGoingBuffPercent);
        if (!isFired) {
            ++usedForkCount;
            continue;
        }

        // The fork flies to the enemy. If an earlier shot has missed, the end of its flight is moved to the left or
        // right. If the fork itself misses, the end is also moved. Both can happen to the same fork.
        vec3 forkEnd = enemy->object->Position();
        if (damageOfAllForks == 0) forkEnd = MissPositionBeside(forkEnd);
        const bool isMiss = Chance::Between(0, 1) > shooter->characterDetail.Accuracy();
        if (isMiss) {
            damageOfAllForks = 0;  // even if this fork is not fired below
            forkEnd = MissPositionBeside(forkEnd);
        }

        // A fork must fly in nearly the same direction as the unit's own shot. Otherwise the next enemy gets this fork.
        const float angleToOwnShot = AngleInDegrees(shot.from, shot.to, forkEnd);
        if (angleToOwnShot > maxForkAngle) continue;

        shooter->FireProjectile(shot.from, forkEnd, enemy, flightSeconds, /*willHit=*/!isMiss);
        // The attack clip is already running. The negative delay skips the part of the sound that belongs to its
        // beginning.
        const float secondsSinceClipStart = shooter->Sprite()->ClipTime();
        MainController::PlayAudio_SoundEffect(shot.sound, /*delaySeconds=*/-secondsSinceClipStart);
        targets.push_back(enemy);
        ++usedForkCount;
    }

    if (targets.empty()) return;
    const int damage = static_cast<int>(damageMtp * static_cast<float>(damageOfAllForks));
    Start(DamageEnemies(targets, damage, flightSeconds));  // waits until the forks land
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
