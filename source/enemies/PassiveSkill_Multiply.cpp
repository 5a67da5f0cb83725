#include "enemies/PassiveSkill_Multiply.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Multiply);

void PassiveSkill_Multiply::OnCreated() { Enemy()->OnDeadEventHandler.Add(this, &PassiveSkill_Multiply::OnDead); }

/// Spawns smaller enemies where this one has died.
void PassiveSkill_Multiply::OnDead(Object*) {
    EnemySpawn record = Backup::MakeEnemyGroup(*object, "multiply", enemyClass, std::max(amountToSpawn, 1));
    record.assignedSpawnPos = object->Position();
    record.autoFaceLeft = Enemy()->Sprite() && Enemy()->Sprite()->Scale().x > 0;
    const std::vector<EnemyController*> group = Backup::SpawnEnemies(record);
    if (group.empty()) return;
    if (!multiplyHasMana) std::ranges::for_each(group, Backup::RemoveRewards);
    PathPointController::ArrangeEnemies(group);
    for (EnemyController* member : group) member->FindTarget();
}
