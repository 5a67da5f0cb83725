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
vec3 Beside(vec3 point) {
    constexpr float WAY = PlayerController::Shot::LANDS_BESIDE;
    return point + vec3(Chance::IntBelow(0, 2) ? WAY : -WAY, 0, 0);
}

float DegreesBetween(vec3 from, vec3 a, vec3 b) {
    const float cosine = glm::dot(Helper::DirectionXZ(from, a), Helper::DirectionXZ(from, b));
    return glm::degrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
}

/// Returns the other enemies that the shooter can reach, the nearest first.
std::vector<EnemyController*> OthersInReach(const PlayerController& shooter, const EnemyController* target) {
    const vec3 origin = shooter.object->Position();
    const float radius = shooter.AttackRadius();
    const auto distance = [origin](const EnemyController* enemy) {
        return glm::distance(enemy->object->Position(), origin);
    };
    auto others = EnemyController::GetActiveEnemiesExceptTrap(origin, radius);
    std::erase_if(others, [&](const EnemyController* enemy) { return enemy == target || distance(enemy) > radius; });
    std::ranges::stable_sort(others, {}, distance);
    return others;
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

void RangeForkAttackEnabler::OnShootingProjectile(PlayerController* shooter, const PlayerController::Shot& shot) {
    const float flight = shooter->characterDetail.AttackSpeed();
    std::vector<LifeRef<EnemyController>> targets;
    int damage = shot.damage;
    int forks = 0;
    for (EnemyController* enemy : OthersInReach(*shooter, shot.enemy)) {
        if (forks >= maxForkedTarget) break;
        if (!ZemHelper::TrueOrFalse(onGoingBuffPercent)) {
            ++forks;
            continue;
        }
        vec3 to = enemy->object->Position();
        if (damage == 0) to = Beside(to);
        // If one fork misses, none of them deals damage.
        const bool misses = Chance::Between(0, 1) > shooter->characterDetail.Accuracy();
        if (misses) {
            damage = 0;
            to = Beside(to);
        }
        if (DegreesBetween(shot.from, shot.to, to) > maxForkAngle) continue;
        shooter->Fire(shot.from, to, enemy, flight, !misses);
        MainController::PlayAudio_SoundEffect(shot.sound, -shooter->Sprite()->ClipTime());  // the clip has begun
        targets.push_back(enemy);
        ++forks;
    }
    if (!targets.empty())
        Start(DamageEnemies(targets, static_cast<int>(damageMtp * static_cast<float>(damage)), flight));
}

Sequence RangeForkAttackEnabler::DamageEnemies(std::vector<LifeRef<EnemyController>> enemies, int damage,
                                               float flight) {
    co_await Seconds(flight);
    auto* shooter = object->Get<PlayerController>();
    for (EnemyController* enemy : enemies) {
        if (!enemy) continue;
        enemy->DecrementHealth(damage, shooter, true, shooter->projectileInfo.hitEffectName);
        shooter->OnAttackOpponent(enemy->object);
    }
}
