#include "enemies/EnemyController.h"

#include "engine/data/DescribedBehaviour.h"

DESCRIBED_BEHAVIOUR(EnemyController);

Registry<EnemyController> EnemyController::activeEnemies;
