// Functions of UnitController that no code uses yet.
#include "units/UnitController.h"

#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

/// Drops the first enemy that is out of reach from those that the unit has taken on, and at most one in each call. If a
/// trap comes earlier in the list, the unit keeps the trap and all enemies after it.
void UnitController::FilterHandlingEnemies() {
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner) return;
    const auto isOutOfReach = [&](const EnemyController* enemy) {
        const bool summonerSeesEnemy = summoner->EnemyIsInRange(enemy, summoner->visionRadius);
        if (attackType == AttackType::Melee)
            return !summonerSeesEnemy || AtObstacleDirection(enemy->object->Position());
        return !summonerSeesEnemy && !EnemyIsInRange(enemy, ActiveAttackRadius()) && !ComradeIsAttacking(enemy);
    };
    for (EnemyController* enemy : HandlingEnemyList()) {
        if (enemy->combatType == CombatType::Trap) return;
        if (isOutOfReach(enemy)) return RemoveFromHandlingEnemies(enemy);
    }
}
