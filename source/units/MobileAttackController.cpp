#include "units/MobileAttackController.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MobileAttackController);

void MobileAttackController::OnCreated() {
    Unit()->OnFindEnemyAndAttack.Add(this, &MobileAttackController::FindEnemyAndAttack);
}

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

    FindEnemy(unit, EnemyController::activeEnemies);
    FindEnemy(unit, EnemyController::enabledEnemies);
    for (EnemyController* enemy : unit->HandledEnemies())
        if (!unit->EnemyIsInRange(enemy, unit->ActiveAttackRadius())) unit->RemoveFromHandlingEnemies(enemy);
    const EnemyController* nearest = unit->GetNearestEnemy(unit->HandledEnemies());
    if (!nearest) return;
    unit->CurTarget(nearest->object);
    unit->StartBattleSequence();
}

void MobileAttackController::FindEnemy(PlayerController* unit, const Registry<EnemyController>& enemies) {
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
