// Functions of UnitController that no code uses yet.
#include "units/UnitController.h"

#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

/// Removes the first enemy that is out of reach from those that the unit has taken on. Removes at most one enemy for
/// each call. Enemies after a trap in the list are not checked.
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
