#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

/// Called in each frame while the unit walks with the summoner. The unit has a slot, which is a place beside her that
/// moves along with her. When an enemy is in range, the unit shoots from this slot.
void MobileAttackController::FindEnemyAndAttack(PlayerController* unit) {
    if (!unit->IsWalkingWithSummoner()) return;
    if (unit->IsBattling()) {
        // The unit is already shooting. While the summoner walks, the unit stays in its slot.
        const bool summonerHasStopped = SummonerController::IsEngaged();
        if (!summonerHasStopped) return;
        // Now the unit stops, too, and fights on from a fixed place.
        unit->CurrentState(PlayerController::State::None);  // no longer walks with the summoner
        const bool hasReservedPlaces = !unit->SurroundPoints().empty();
        if (hasReservedPlaces) return;         // the unit already has a fixed place
        unit->SetCurrentBattlePoint();         // takes the nearest free place
        return unit->ArrangeSurroundPoints();  // reserves the places around the unit for its attackers
    }
    const SummonSlot* slot = unit->AssignedSummonSlot();
    const bool hasReachedSlot = slot && unit->IsAt(slot->transform->Position());
    if (!hasReachedSlot) return;

    // Enemies that are already fighting come first, then all others on the battlefield.
    TakeOnEnemyInRange(unit, EnemyController::activeEnemies);
    TakeOnEnemyInRange(unit, EnemyController::enabledEnemies);
    // The enemies that the unit has taken on may have left its range.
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
