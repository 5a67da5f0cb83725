#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

/// Called in each frame while the unit walks with the summoner. Lets the unit shoot at enemies in range on the way.
void MobileAttackController::FindEnemyAndAttack(PlayerController* unit) {
    if (!unit->IsWalkingWithSummoner()) return;

    // The unit is already shooting. When the summoner stops to fight, the unit stops, too.
    if (unit->IsBattling()) {
        const bool hasSummonerStopped = SummonerController::IsEngaged();
        if (!hasSummonerStopped) return;
        unit->CurrentState(PlayerController::State::None);  // the unit no longer walks, but fights on
        if (unit->SurroundPoints().empty()) {
            unit->SetCurrentBattlePoint();  // reserves the nearest free place for the unit
            unit->ArrangeSurroundPoints();  // reserves places around the unit, where its attackers stand
        }
        return;
    }

    // The unit does not shoot yet. It only begins when it has reached its place beside the summoner.
    const SummonSlot* placeBesideSummoner = unit->AssignedSummonSlot();
    const bool isAtItsPlace = placeBesideSummoner && unit->IsAt(placeBesideSummoner->transform->Position());
    if (!isAtItsPlace) return;

    // Choose an enemy in range, if possible one that is already fighting. If the first call finds one, the second call
    // does nothing.
    TakeOnEnemyInRange(unit, EnemyController::activeEnemies);   // enemies that are fighting
    TakeOnEnemyInRange(unit, EnemyController::enabledEnemies);  // all enemies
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
