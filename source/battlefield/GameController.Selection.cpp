// The selected unit or enemy. What the player is about to do with it is the Intent.
#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

PlayerController* GameController::HitObj_Player() {
    return gameController && gameController->hitObj ? gameController->hitObj->Get<PlayerController>() : nullptr;
}
EnemyController* GameController::HitObj_Enemy() {
    return gameController && gameController->hitObj ? gameController->hitObj->Get<EnemyController>() : nullptr;
}

void GameController::SelectHitObj_Player(PlayerController* player) {
    if (!gameController || SkipCharAction()) return;
    const PlayerController* previous = HitObj_Player();
    if (player) {
        HitObj_Enemy(nullptr);
        gameController->hitObj = player->object;
    } else if (previous) {
        gameController->hitObj = nullptr;
        if (previous == PlayerController::ChosenUnit()) PlayerController::ChosenUnit(nullptr);
    }
    onPlayerSelected(player);
    if (previous && !player) onNobodySelected();
}

void GameController::HitObj_Enemy(EnemyController* enemy) {
    EnemyController* previous = HitObj_Enemy();
    if (!gameController || enemy == previous) return;
    const PlayerController* unit = HitObj_Player();
    gameController->hitObj = enemy ? enemy->object : nullptr;
    if (previous) previous->EnableChosenUI(false);
    if (enemy) {
        enemy->EnableChosenUI(true);
        MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
    }
    // A unit that is being levelled up stays chosen.
    if (unit && unit == PlayerController::ChosenUnit() && !SkipCharAction()) PlayerController::ChosenUnit(nullptr);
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
