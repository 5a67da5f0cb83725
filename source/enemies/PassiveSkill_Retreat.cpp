#include "enemies/PassiveSkill_Retreat.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Retreat);

void PassiveSkill_Retreat::OnCreated() {
    Enemy()->onDecrementHealth.Add(this, &PassiveSkill_Retreat::OnDecrementHealth);
    Enemy()->onReachedRetreatPoint.Add(this, &PassiveSkill_Retreat::CallReinforcement);
}

bool PassiveSkill_Retreat::IsRunning() const { return Enemy()->CurrentState() == EnemyState::Retreat; }
bool PassiveSkill_Retreat::IsDelaying() const { return Enemy()->life.isDelaying; }

/// If `isUsed` is true, prevents all further retreats. If false, makes all retreats possible again, for a new life.
void PassiveSkill_Retreat::SkillUsed(bool isUsed) {
    healthConditions = isUsed ? std::vector<float>() : healthConditionsForSkill;
    hasCalledReinforcements = true;  // each retreat sets this to false, and so allows the enemy to call others
}

/// Called when the enemy has lost health. Lets the enemy retreat from a fight when its health is below a limit. Each
/// limit causes only one retreat.
void PassiveSkill_Retreat::OnDecrementHealth(float healthRatio) {
    EnemyController* enemy = Enemy();
    const auto passedLimit =
        std::ranges::find_if(healthConditions, [healthRatio](float limit) { return healthRatio < limit; });
    const bool canRetreat = healthRatio > 0 && enemy->IsBattling();
    if (passedLimit == healthConditions.end() || !canRetreat) return;

    healthConditions.erase(passedLimit);
    hasCalledReinforcements = false;  // in each retreat, the enemy can call others for help once
    enemy->CurrentState(EnemyState::Retreat);
    enemy->IsBattling(false);
    enemy->life.retreatPoint = retreatToCurrentPos ? object->Position() : enemy->AssignedEnemySpawn()->assignedSpawnPos;
    enemy->life.retreatAnim = retreatAnim;
}

/// Called when the enemy has reached the retreat point. The enemy returns to the fight after a delay. Once in each
/// retreat, it also calls other enemies for help.
void PassiveSkill_Retreat::CallReinforcement(vec3 spawnPos) {
    Enemy()->DelayChangeState(EnemyState::MoveToTarget, retreatDelay);
    const bool hasAlreadyCalled = std::exchange(hasCalledReinforcements, true);
    if (hasAlreadyCalled || amountToSpawn < 1) return;

    EnemySpawn record = Backup::MakeEnemyGroup(*object, /*purpose=*/"backup", enemyClass, amountToSpawn);
    record.assignedSpawnPos = spawnPos;
    const std::vector<EnemyController*> group = Backup::SpawnEnemies(record);  // empty if all such enemies are in use
    if (group.empty()) return;

    PathPointController::ArrangeEnemies(group, spawnRadius);  // in a circle
    for (EnemyController* member : group) {
        Backup::RemoveRewards(member);
        if (PassiveSkill_Retreat* skill = member->RetreatSkill()) skill->SkillUsed(true);  // never retreats itself
        member->RetreatRevealFindTarget();                                                 // appears and attacks
    }
}
