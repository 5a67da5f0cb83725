#include "menus/MenuController.h"

#include "core/CameraBlackbar.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "menus/MainMenuPanel.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(MenuController);

void MenuController::Init() {
    mainMenu = this;
    if (auto* blackbar = Scene::First<CameraBlackbar>()) blackbar->SetPillarBox();
    Time::Scale(1);
    MainController::SetLoadingProgress(1);
    InitMenu();
}

void MenuController::InitMenu() {
    if (isLoaded) {
        // The slot has already been written if a battle was won.
        if (!MainController::GameIsSaved()) SaveDataController::SaveGameData(false);
        UiLevelSelectController::Open();
    } else {
        if (MainMenuPanel::mainMenu) MainMenuPanel::mainMenu->object->Active(false);
        Start(TextureLoad());
    }
}

Sequence MenuController::TextureLoad() {
    co_await MainMenuPanel::LoadAtlases();
    for (int i = 0; i < 5; ++i) co_await NextFrame();

    if (!MainController::JustStarted()) {
        UiMenuController::WhiteScreenFadeOut();
        MainController::JustStarted(true);
    }
    MainMenuPanel::Open();
}

void MenuController::GoToSlotSelect() {
    if (mainMenu) mainMenu->ResetMenuController();
}

void MenuController::ResetMenuController() {
    isLoaded = false;
    InitMenu();
}
