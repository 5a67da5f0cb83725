#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

/// Called in each frame while the unit walks with the summoner. Starts a fight when an enemy is in attack range.
void MobileAttackController::FindEnemyAndAttack(PlayerController* unit) {
    if (!unit->IsWalkingWithSummoner()) return;
    if (unit->IsBattling()) {
        if (!SummonerController::IsEngaged()) return;
        // The summoner has stopped, too, so this fight continues as a normal one.
        unit->CurrentState(PlayerController::State::None);
        if (!unit->SurroundPoints().empty()) return;
        unit->SetCurrentBattlePoint();
        return unit->ArrangeSurroundPoints();
    }
    const SummonSlot* slot = unit->AssignedSummonSlot();
    if (!slot || !unit->IsAt(slot->transform->Position())) return;

    TakeOnEnemyInRange(unit, EnemyController::activeEnemies);
    TakeOnEnemyInRange(unit, EnemyController::enabledEnemies);
    for (EnemyController* enemy : unit->HandlingEnemyList())
        if (!unit->EnemyIsInRange(enemy, unit->ActiveAttackRadius())) unit->RemoveFromHandlingEnemies(enemy);
    const EnemyController* nearestEnemy = unit->GetNearestEnemy(unit->HandlingEnemyList());
    if (!nearestEnemy) return;
    unit->CurTarget(nearestEnemy->object);
    unit->StartBattleSequence();
}

/// Lets the unit take on the first of these enemies that is in attack range. Does nothing if it already has one.
void MobileAttackController::TakeOnEnemyInRange(PlayerController* unit, const Registry<EnemyController>& enemies) {
    if (!unit->HandlingEnemies().Empty()) return;
    for (EnemyController* enemy : enemies.All()) {
        const bool isSleepingTrap =
            enemy->combatType == CombatType::Trap && !enemy->IsActivated() && !unit->DetectionSkill();
        if (isSleepingTrap || enemy->HideFromMobileAttacker() ||
            !unit->EnemyIsInRange(enemy, unit->ActiveAttackRadius()) || !enemy->IsAttackable())
            continue;
        return unit->AddToHandlingEnemies_MobileAttacker(enemy);
    }
}
