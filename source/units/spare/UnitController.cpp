// Functions of UnitController that no code uses yet.
#include "units/UnitController.h"

#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

/// Removes an enemy that is out of reach from the list of enemies that the unit fights. Each call removes one enemy at
/// most. Enemies that come after a trap in the list are not checked.
void UnitController::FilterHandlingEnemies() {
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner) return;

    const auto isInReach = [&](const EnemyController* enemy) {
        const bool summonerSeesEnemy = summoner->EnemyIsInRange(enemy, summoner->visionRadius);
        // A melee unit cannot walk past the obstacle that blocks the summoner's way.
        if (attackType == AttackType::Melee)
            return summonerSeesEnemy && !AtObstacleDirection(enemy->object->Position());
        // A ranged unit also keeps enemies that it can shoot, and those that another unit fights.
        return summonerSeesEnemy || EnemyIsInRange(enemy, ActiveAttackRadius()) || ComradeIsAttacking(enemy);
    };
    for (EnemyController* enemy : HandlingEnemyList()) {
        if (enemy->combatType == CombatType::Trap) return;
        if (!isInReach(enemy)) return RemoveFromHandlingEnemies(enemy);
    }
}
