// Who is selected: at most one of ours and one of the enemies.
#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "units/SummonerController.h"

PlayerController* GameController::HitObj_Player() {
    return gameController ? gameController->_hitObj_player.Get() : nullptr;
}

void GameController::SelectHitObj_Player(PlayerController* player) {
    if (!gameController || SkipCharAction()) return;
    Ref<PlayerController>& selected = gameController->_hitObj_player;
    if (PlayerController* previous = selected; previous && previous != player) {
        previous->EnableChosenUI(false);
        if (player ? previous->IsSummoner() : !HoldsCard()) SummonerController::ShowSummonWheel(0);
        if (!player && PlayerController::ChosenUnit() == previous) PlayerController::ChosenUnit(nullptr);
        if (!player && PlayerController::ChosenToMoveUnit() == previous) PlayerController::SetChosenToMoveUnit(nullptr);
    }
    selected = player;
    if (player) player->EnableChosenUI(true);
    onPlayerSelected(player);
}

EnemyController* GameController::HitObj_Enemy() {
    return gameController ? gameController->_hitObj_enemy.Get() : nullptr;
}

void GameController::HitObj_Enemy(EnemyController* enemy) {
    if (!gameController || enemy == HitObj_Enemy()) return;
    if (EnemyController* previous = HitObj_Enemy()) previous->EnableChosenUI(false);
    gameController->_hitObj_enemy = enemy;
    if (enemy) enemy->EnableChosenUI(true);
    onEnemySelected(enemy);
}

// ---- letting go

void GameController::NullifiedHitObj_Player() {
    if (!HitObj_Player()) return;
    SelectHitObj_Player(nullptr);
    onNobodySelected();
}

void GameController::NullfiedHitObj_Enemy() {
    HitObj_Enemy(nullptr);
    if (!HitObj_Player() && !PlayerController::ChosenUnit()) onNobodySelected();
}

void GameController::DeselectCurrentPlayer() {
    PlayerController::ChosenUnit(nullptr);
    NullifiedHitObj_Player();
}

void GameController::ClosePlayerStateUis() {
    if (SkipCharAction()) return;
    PlayerController::ChosenUnit(nullptr);
    PlayerController::SetChosenToMoveUnit(nullptr);
    if (!SummonerController::IsLevellingUp()) SummonerController::CanSummon(false);
}
