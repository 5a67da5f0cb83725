#include "enemies/Backup.h"

#include "battlefield/PathPointController.h"
#include "enemies/EnemyController.h"

namespace Backup {

EnemySpawn Record(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount) {
    EnemySpawn record;
    record.name = caller.name + " " + purpose;
    record.spawnMode = EnemySpawnMode::Blockage;
    record.arrangement = EnemySpawn::Arrangement::Auto;
    record.multipleSpawns = {{enemyClass, amount}};
    return record;
}

std::vector<EnemyController*> Spawn(const EnemySpawn& record, std::optional<vec3> place) {
    const auto spawn = std::make_shared<EnemySpawn>(record);
    const std::vector<EnemyController*> group =
        place ? PathPointController::SpawnEnemy(spawn, *place, true) : PathPointController::SpawnEnemy(spawn);
    for (EnemyController* enemy : group) enemy->ComeFromNowhere();
    return group;
}

void GivesNothing(EnemyController* enemy) { enemy->enemyDetail.mana = enemy->enemyDetail.exp = 0; }

}  // namespace Backup
