#include "battlefield/GameController.h"

#include <algorithm>

#include "core/MainController.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(GameController);

namespace {
constexpr int maxStarsScore = 3;
}

Ref<GameController> GameController::gameController;

void GameController::Init() {
    gameController = this;
    MainController::SetLoadingProgress(0);
    Log::Warning("There is no stage \"{}\" to play", MainController::NextStageName());
    MainController::SwitchScene("Menu", true);
}

void GameController::IncrementStarScores(int amount) {
    if (gameController) gameController->_starScores = std::min(gameController->_starScores + amount, maxStarsScore);
}

void GameController::SubmitStarScores() {
    if (gameController)
        SaveDataController::ChangeStarScores(MainController::NextStageName(), gameController->_starScores);
}
