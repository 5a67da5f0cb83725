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

/// `SkillUsed(true)` prevents all further retreats of the enemy. `SkillUsed(false)` makes all retreats possible again.
/// It is called whenever the enemy enters a battle.
void PassiveSkill_Retreat::SkillUsed(bool isUsed) {
    // Each value in this list causes one retreat, when the enemy's health is below the value.
    healthConditions = isUsed ? std::vector<float>() : healthConditionsForSkill;
    // The enemy can call others for help only during a retreat. Until a retreat begins, this flag is true, as if the
    // enemy had already called.
    hasCalledReinforcements = true;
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
