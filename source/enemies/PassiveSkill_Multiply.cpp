#include "enemies/PassiveSkill_Multiply.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Multiply);

void PassiveSkill_Multiply::OnCreated() { Enemy()->OnDeadEventHandler.Add(this, &PassiveSkill_Multiply::OnDead); }

/// Spawns a group of smaller enemies where this one has died, and lets them attack.
void PassiveSkill_Multiply::OnDead(Object*) {
    EnemySpawn record = Backup::MakeEnemyGroup(*object, /*purpose=*/"multiply", enemyClass, std::max(amountToSpawn, 1));
    record.assignedSpawnPos = object->Position();
    const bool facesLeft = Enemy()->Sprite() && Enemy()->Sprite()->Scale().x > 0;  // not mirrored; the art faces left
    record.autoFaceLeft = facesLeft;
    const std::vector<EnemyController*> group = Backup::SpawnEnemies(record);  // empty if all such enemies are in use
    if (group.empty()) return;
    const bool givesRewards = multiplyHasMana;
    if (!givesRewards) std::ranges::for_each(group, Backup::RemoveRewards);
    PathPointController::ArrangeEnemies(group);  // in a circle
    for (EnemyController* member : group) member->FindTarget();
}
