// Functions of UnitController that no code uses yet.
#include "units/UnitController.h"

#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

/// Drops the first enemy out of reach that the unit has taken on. Only checks those before the first trap in the list.
void UnitController::FilterHandlingEnemies() {
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner) return;
    const auto isOutOfReach = [&](const EnemyController* enemy) {
        const bool summonerSeesEnemy = summoner->EnemyIsInRange(enemy, summoner->visionRadius);
        if (attackType == AttackType::Melee)  // an enemy beyond the obstacle is out of reach, too
            return !summonerSeesEnemy || AtObstacleDirection(enemy->object->Position());
        // A ranged unit also keeps enemies that it can shoot, and those that another unit fights.
        return !summonerSeesEnemy && !EnemyIsInRange(enemy, ActiveAttackRadius()) && !ComradeIsAttacking(enemy);
    };
    for (EnemyController* enemy : HandlingEnemyList()) {
        if (enemy->combatType == CombatType::Trap) return;
        if (isOutOfReach(enemy)) return RemoveFromHandlingEnemies(enemy);
    }
}
