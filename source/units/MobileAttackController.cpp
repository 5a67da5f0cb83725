#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

/// Called in each frame while the unit walks with the summoner. Lets it shoot from its slot when an enemy is in range.
void MobileAttackController::FindEnemyAndAttack(PlayerController* unit) {
    if (!unit->IsWalkingWithSummoner()) return;
    if (unit->IsBattling()) {
        const bool summonerHasStopped = SummonerController::IsEngaged();
        if (!summonerHasStopped) return;  // the unit goes on shooting from its slot
        // The unit continues this fight like all other units: it leaves its slot and takes a place on the ground.
        unit->CurrentState(PlayerController::State::None);
        const bool hasPlacesForAttackers = !unit->SurroundPoints().empty();
        if (hasPlacesForAttackers) return;  // it has already taken its place
        unit->SetCurrentBattlePoint();
        return unit->ArrangeSurroundPoints();  // reserves the places around it for its attackers
    }
    const SummonSlot* slot = unit->AssignedSummonSlot();
    if (!slot || !unit->IsAt(slot->transform->Position())) return;  // it is still on its way to its slot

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
