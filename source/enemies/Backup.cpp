#include "enemies/Backup.h"

#include "battlefield/PathPointController.h"
#include "enemies/EnemyController.h"

namespace Backup {

/// Describes a group of enemies of one class that another enemy calls. `purpose` becomes a part of the group's name.
EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount) {
    EnemySpawn group;
    group.name = caller.name + " " + purpose;
    group.spawnMode = EnemySpawnMode::Blockage;         // they attack units that come near
    group.arrangement = EnemySpawn::Arrangement::Auto;  // the positions are not planned in the stage
    group.multipleSpawns = {{enemyClass, amount}};
    return group;
}

/// Takes the enemies of the group from the pool and places them around `position`. Without a position, the caller must
/// place them.
std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position) {
    const auto spawn = std::make_shared<EnemySpawn>(group);
    const std::vector<EnemyController*> enemies =
        position ? PathPointController::SpawnEnemy(spawn, *position, /*arrangeInCircle=*/true)
                 : PathPointController::SpawnEnemy(spawn);
    // They become visible when their activation clip starts.
    for (EnemyController* enemy : enemies) enemy->StayInvisibleUntilActivated();
    return enemies;
}

void RemoveRewards(EnemyController* enemy) { enemy->enemyDetail.mana = enemy->enemyDetail.exp = 0; }

}  // namespace Backup
