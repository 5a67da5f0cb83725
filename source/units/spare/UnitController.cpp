// Functions of UnitController that no code uses yet.
#include "units/UnitController.h"

#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

void UnitController::FilterHandlingEnemies() {
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner) return;
    const auto isOutOfReach = [&](const EnemyController* enemy) {
        const bool summonerSeesIt = summoner->EnemyIsInRange(enemy, summoner->visionRadius);
        if (attackType == AttackType::Melee) return !summonerSeesIt || AtObstacleDirection(enemy->object->Position());
        return !summonerSeesIt && !EnemyIsInRange(enemy, ActiveAttackRadius()) && !ComradeIsAttacking(enemy);
    };
    for (EnemyController* enemy : HandledEnemies()) {
        if (enemy->combatType == CombatType::Trap) return;
        if (isOutOfReach(enemy)) return RemoveFromHandlingEnemies(enemy);
    }
}
