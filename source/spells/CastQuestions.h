#pragma once

#include <vector>

#include "battlefield/BattleQueries.h"
#include "enemies/EnemyController.h"
#include "records/CastSpellInfo.h"

/// Helper functions for cast conditions.
namespace CastQuestions {

inline std::vector<EnemyController*> EnemiesNear(const Object& place, float radius) {
    return ZemHelper::GetNearbyEnemies(radius, place.Position());
}
inline int Count(const std::vector<EnemyController*>& enemies) { return static_cast<int>(enemies.size()); }
inline bool IsBoss(const Object& target) {
    const auto* enemy = target.Get<EnemyController>();
    return enemy && enemy->isBoss;
}
inline float Health(const Object& unit) {
    auto* it = unit.Get<IUnitWithHealth>();
    return it ? it->GetCurrentHp() : 0;
}
inline float RangeDamage(const Object& unit) {
    auto* it = unit.Get<IUnitWithWeapon>();
    return it ? it->GetRangeWeaponDamage() : 0;
}

// ---- for bosses
inline EnemyController& Boss(const CastSpellInfo& info) { return *info.caster->Get<EnemyController>(); }
/// Returns the remaining health as a fraction from 0 to 1.
inline float HealthPart(EnemyController& enemy) {
    return enemy.GetCurrentHp() / static_cast<float>(enemy.enemyDetail.Health());
}
inline bool IsBetween(float value, float over, float lessThan) { return over < value && value < lessThan; }

}  // namespace CastQuestions
