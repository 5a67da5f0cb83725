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

/// Resets the skill for a new life, or prevents further retreats if `isUsed` is true.
void PassiveSkill_Retreat::SkillUsed(bool isUsed) {
    healthConditions = isUsed ? std::vector<float>() : healthConditionsForSkill;
    hasCalledReinforcements = true;
}

/// Starts a retreat if the enemy's health has fallen below the next limit.
void PassiveSkill_Retreat::OnDecrementHealth(float healthRatio) {
    EnemyController* enemy = Enemy();
    const auto passedCondition =
        std::ranges::find_if(healthConditions, [healthRatio](float condition) { return healthRatio < condition; });
    if (passedCondition == healthConditions.end() || healthRatio <= 0 || !enemy->IsBattling()) return;
    healthConditions.erase(passedCondition);
    hasCalledReinforcements = false;
    enemy->CurrentState(EnemyState::Retreat);
    enemy->IsBattling(false);
    enemy->life.retreatPoint = retreatToCurrentPos ? object->Position() : enemy->AssignedEnemySpawn()->assignedSpawnPos;
    enemy->life.retreatAnim = retreatAnim;
}

/// Called when the enemy is at the retreat point, and again if something has prevented its return. Lets the enemy
/// return after a delay. Calls other enemies only once for each retreat.
void PassiveSkill_Retreat::CallReinforcement(vec3 spawnPos) {
    Enemy()->DelayChangeState(EnemyState::MoveToTarget, retreatDelay);
    if (std::exchange(hasCalledReinforcements, true) || amountToSpawn < 1) return;

    EnemySpawn record = Backup::MakeEnemyGroup(*object, "backup", enemyClass, amountToSpawn);
    record.assignedSpawnPos = spawnPos;
    const std::vector<EnemyController*> group = Backup::SpawnEnemies(record);
    if (group.empty()) return;
    PathPointController::ArrangeEnemies(group, spawnRadius);
    for (EnemyController* member : group) {
        Backup::RemoveRewards(member);
        // Called enemies do not retreat themselves.
        if (PassiveSkill_Retreat* skill = member->RetreatSkill()) skill->SkillUsed(true);
        member->RetreatRevealFindTarget();
    }
}
