#include "enemies/Backup.h"

#include "battlefield/PathPointController.h"
#include "enemies/EnemyController.h"

namespace Backup {

EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount) {
    EnemySpawn group;
    group.name = caller.name + " " + purpose;
    group.spawnMode = EnemySpawnMode::Blockage;
    group.arrangement = EnemySpawn::Arrangement::Auto;
    group.multipleSpawns = {{enemyClass, amount}};
    return group;
}

std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position) {
    const auto spawn = std::make_shared<EnemySpawn>(group);
    const std::vector<EnemyController*> enemies =
        position ? PathPointController::SpawnEnemy(spawn, *position, true) : PathPointController::SpawnEnemy(spawn);
    for (EnemyController* enemy : enemies) enemy->StayInvisibleUntilActivated();
    return enemies;
}

void RemoveRewards(EnemyController* enemy) { enemy->enemyDetail.mana = enemy->enemyDetail.exp = 0; }

}  // namespace Backup
