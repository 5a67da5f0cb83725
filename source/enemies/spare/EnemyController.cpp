// What nobody needs yet of an enemy.
#include "enemies/EnemyController.h"

#include <algorithm>

#include "units/PlayerController.h"

bool EnemyController::IsAttacking(AttackType attackType) {
    for (const EnemyController* enemy : enabledEnemies.All())
        if (attackType == AttackType::Melee ? enemy->IsBattling() : enemy->attackType == AttackType::Range) return true;
    return false;
}

bool EnemyController::PosIsCloseToComrades(vec3, float radius) {
    return std::ranges::any_of(Comrades(), [&](const EnemyController* comrade) {
        return TargetInRadius(comrade->object->Position(), radius);
    });
}

EnemyController::Players EnemyController::FollowersWithAggro(bool checkAvailability) const {
    Players units = PlayerController::enabledFollowers.List();
    std::erase_if(units, [&](const PlayerController* unit) {
        return unit->aggroLevel <= 0 || (checkAvailability && !unit->HaveSpaceToAttack());
    });
    return units;
}
