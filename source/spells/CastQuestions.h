#pragma once

#include <vector>

#include "battlefield/BattleQueries.h"
#include "enemies/EnemyController.h"
#include "records/CastSpellInfo.h"

/// Helper functions for the conditions that decide whether a character casts a spell.
namespace CastQuestions {

inline std::vector<EnemyController*> EnemiesNear(const Object& centre, float radius) {
    return ZemHelper::GetNearbyEnemies(radius, centre.Position());
}
/// Returns the number of enemies as an int, because the settings of the conditions are ints.
inline int Count(const std::vector<EnemyController*>& enemies) { return static_cast<int>(enemies.size()); }
inline bool IsBoss(const Object& target) {
    const auto* enemy = target.Get<EnemyController>();
    return enemy && enemy->isBoss;
}
inline float Health(const Object& unit) {
    auto* character = unit.Get<IUnitWithHealth>();
    return character ? character->GetCurrentHp() : 0;
}
inline float RangedWeaponDamage(const Object& unit) {
    auto* armedUnit = unit.Get<IUnitWithWeapon>();
    return armedUnit ? armedUnit->GetRangeWeaponDamage() : 0;
}

// ---- for bosses
/// Returns the caster, who must be an enemy. He is usually a boss.
inline EnemyController& BossOf(const CastSpellInfo& info) { return *info.caster->Get<EnemyController>(); }
/// Returns the part of its health that the enemy still has, from 0 to 1.
inline float HealthFraction(EnemyController& enemy) {
    return enemy.GetCurrentHp() / static_cast<float>(enemy.enemyDetail.Health());
}
inline bool IsBetween(float value, float lowerBound, float upperBound) {
    return lowerBound < value && value < upperBound;
}

}  // namespace CastQuestions
