#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

/// Called in each frame. Lets a unit that walks beside the summoner shoot at enemies in range.
void MobileAttackController::FindEnemyAndAttack(PlayerController* unit) {
    if (!unit->IsWalkingWithSummoner()) return;
    if (unit->IsBattling()) {
        const bool isSummonerWalking = !SummonerController::IsEngaged();
        if (isSummonerWalking) return;
        // The unit stops, too, and reserves a place for itself and places around it for its attackers.
        unit->CurrentState(PlayerController::State::None);
        const bool hasReservedPlaces = !unit->SurroundPoints().empty();
        if (hasReservedPlaces) return;
        unit->SetCurrentBattlePoint();
        return unit->ArrangeSurroundPoints();
    }
    const SummonSlot* slot = unit->AssignedSummonSlot();  // the unit's place beside the summoner
    const bool isAwayFromSlot = !slot || !unit->IsAt(slot->transform->Position());
    if (isAwayFromSlot) return;

    // Enemies that are already fighting come first. If there is one in range, the second call does nothing.
    TakeOnEnemyInRange(unit, EnemyController::activeEnemies);
    TakeOnEnemyInRange(unit, EnemyController::enabledEnemies);
    // Drop the enemies that have left the unit's range.
    for (EnemyController* enemy : unit->HandlingEnemyList())
        if (!unit->EnemyIsInRange(enemy, unit->ActiveAttackRadius())) unit->RemoveFromHandlingEnemies(enemy);

    const EnemyController* nearestEnemy = unit->GetNearestEnemy(unit->HandlingEnemyList());
    if (!nearestEnemy) return;
    unit->CurTarget(nearestEnemy->object);
    unit->StartBattleSequence();
}

/// Adds the first of these enemies that is in attack range to those that the unit fights. Does nothing if the unit
/// already has an enemy.
void MobileAttackController::TakeOnEnemyInRange(PlayerController* unit, const Registry<EnemyController>& enemies) {
    if (!unit->HandlingEnemies().Empty()) return;
    for (EnemyController* enemy : enemies.All()) {
        const bool isHiddenTrap =
            enemy->combatType == CombatType::Trap && !enemy->IsActivated() && !unit->DetectionSkill();
        // Some enemies are hidden from units that shoot while they walk.
        const bool isHiddenFromUnit = isHiddenTrap || enemy->HideFromMobileAttacker();
        if (isHiddenFromUnit || !enemy->IsAttackable()) continue;
        if (unit->EnemyIsInRange(enemy, unit->ActiveAttackRadius()))
            return unit->AddToHandlingEnemies_MobileAttacker(enemy);
    }
}
