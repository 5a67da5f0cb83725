#include "battlefield/GameController.h"

#include "core/MainController.h"
#include "engine/data/ClassTable.h"

DESCRIBED_BEHAVIOUR(GameController);

Ref<GameController> GameController::gameController;

void GameController::Init() {
    gameController = this;
    MainController::SetLoadingProgress(0);
    Log::Warning("There is no stage \"{}\" to play", MainController::NextStageName());
    MainController::SwitchScene("Menu", true);
}
