// The selected unit or enemy, whose values the interface shows. The chosen unit (PlayerController::ChosenUnit) is the
// one that waits for an order of the player.
#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

PlayerController* GameController::HitObj_Player() {
    return gameController && gameController->selectedObject ? gameController->selectedObject->Get<PlayerController>()
                                                            : nullptr;
}
EnemyController* GameController::HitObj_Enemy() {
    return gameController && gameController->selectedObject ? gameController->selectedObject->Get<EnemyController>()
                                                            : nullptr;
}

/// Selects a unit, so that the interface shows the values of this unit. Null deselects the present unit, which then no
/// longer waits for an order of the player (`ChosenUnit` is the unit that waits for one).
void GameController::SelectHitObj_Player(PlayerController* unit) {
    const bool tapsAreIgnored = SkipCharAction();  // while the chosen unit gains a level, for example
    if (!gameController || tapsAreIgnored) return;
    const PlayerController* previousUnit = HitObj_Player();
    if (unit) {
        HitObj_Enemy(nullptr);  // deselects the enemy
        gameController->selectedObject = unit->object;
    } else if (previousUnit) {
        gameController->selectedObject = nullptr;
        const bool waitsForOrder = previousUnit == PlayerController::ChosenUnit();
        if (waitsForOrder) PlayerController::ChosenUnit(nullptr);
    }
    onPlayerSelected(unit);
    if (previousUnit && !unit) onNobodySelected();
}

/// Selects an enemy instead of the present unit or enemy, so that the interface shows the values of this enemy. Null
/// deselects the present enemy.
void GameController::HitObj_Enemy(EnemyController* enemy) {
    EnemyController* previousEnemy = HitObj_Enemy();
    if (!gameController || enemy == previousEnemy) return;
    const PlayerController* previousUnit = HitObj_Player();
    gameController->selectedObject = enemy ? enemy->object : nullptr;
    if (previousEnemy) previousEnemy->EnableChosenUI(false);
    if (enemy) {
        enemy->EnableChosenUI(true);
        MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
    }

    // If the previous unit was waiting for an order of the player, the unit stops waiting. But the unit keeps
    // waiting during a level-up, or while a new card is shown.
    const bool waitsForOrder = previousUnit && previousUnit == PlayerController::ChosenUnit();
    const bool isLevelUpOrNewCard = SkipCharAction();
    if (waitsForOrder && !isLevelUpOrNewCard) PlayerController::ChosenUnit(nullptr);

    onEnemySelected(enemy);
    if (!enemy) onNobodySelected();
}

// ---- deselecting

void GameController::NullifiedHitObj_Player() {
    if (HitObj_Player()) SelectHitObj_Player(nullptr);
}

void GameController::NullfiedHitObj_Enemy() { HitObj_Enemy(nullptr); }

void GameController::DeselectCurrentPlayer() {
    PlayerController::ChosenUnit(nullptr);
    NullifiedHitObj_Player();
}

void GameController::ClosePlayerStateUis() {
    if (!SkipCharAction()) PlayerController::ChosenUnit(nullptr);
}
