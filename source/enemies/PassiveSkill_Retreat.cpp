#include "enemies/PassiveSkill_Retreat.h"

#include <algorithm>

#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Retreat);

void PassiveSkill_Retreat::OnCreated() {
    enemyCont = object->Get<EnemyController>();
    SkillUsed(false);
}

void PassiveSkill_Retreat::OnEnabled() { Listen(true); }
void PassiveSkill_Retreat::OnDisabled() { Listen(false); }

void PassiveSkill_Retreat::Listen(bool listens) {
    if (!enemyCont) return;
    Helper::Listen(enemyCont->EnabledEventHandler, listens, this, &PassiveSkill_Retreat::OnNewLife);
    Helper::Listen(enemyCont->onDecrementHealth, listens, this, &PassiveSkill_Retreat::OnDecrementHealth);
}

bool PassiveSkill_Retreat::IsRunning() const { return enemyCont->CurrentState() == EnemyState::Retreat; }
bool PassiveSkill_Retreat::IsDelaying() const { return enemyCont->life.isDelaying; }

void PassiveSkill_Retreat::SkillUsed(bool isUsed) {
    healthConditions = isUsed ? std::vector<float>() : healthConditionsForSkill;
    hasCalled = true;
}

void PassiveSkill_Retreat::OnDecrementHealth(float left) {
    const auto passed = std::ranges::find_if(healthConditions, [left](float condition) { return left < condition; });
    if (passed == healthConditions.end() || left <= 0 || !enemyCont->IsBattling()) return;
    healthConditions.erase(passed);
    hasCalled = false;
    enemyCont->CurrentState(EnemyState::Retreat);
    enemyCont->IsBattling(false);
    enemyCont->life.retreatPoint =
        retreatToCurrentPos ? object->Position() : enemyCont->AssignedEnemySpawn()->assignedSpawnPos;
}

void PassiveSkill_Retreat::CallReinforcement(vec3 spawnPos) {
    // Whatever has kept it from going back before, it goes now.
    enemyCont->DelayChangeState(EnemyState::MoveToTarget, retreatDelay);
    if (std::exchange(hasCalled, true) || amountToSpawn < 1) return;

    EnemySpawn record = Backup::Record(*object, "backup", enemyClass, amountToSpawn);
    record.assignedSpawnPos = spawnPos;
    const std::vector<EnemyController*> group = Backup::Spawn(record);
    if (group.empty()) return;
    PathPointController::ArrangeEnemies(group, spawnRadius);
    for (EnemyController* member : group) {
        Backup::GivesNothing(member);
        if (PassiveSkill_Retreat* skill = member->RetreatSkill()) skill->SkillUsed(true);
        member->RetreatRevealFindTarget();
    }
}
