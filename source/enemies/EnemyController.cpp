#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(EnemyController);

Registry<EnemyController> EnemyController::activeEnemies;
