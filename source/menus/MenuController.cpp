#include "menus/MenuController.h"

#include "core/CameraBlackbar.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "menus/MainMenuPanel.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(MenuController);

namespace {
constexpr int FRAMES_BEFORE_TITLE_SCREEN = 5;
}

void MenuController::Init() {
    mainMenu = this;
    if (auto* blackbar = Scene::First<CameraBlackbar>()) blackbar->SetPillarBox();
    Time::Scale(1);
    MainController::SetLoadingProgress(1);
    InitMenu();
}

/// Opens the world map if a slot has been chosen, and the title screen otherwise.
void MenuController::InitMenu() {
    if (isLoaded) {  // a slot has been chosen
        // The slot has already been written if a battle was won.
        if (!MainController::GameIsSaved()) SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        UiLevelSelectController::Open();
    } else {
        if (MainMenuPanel::mainMenu) MainMenuPanel::mainMenu->object->Active(false);
        Start(TextureLoad());
    }
}

/// Loads the atlases of the title screen, then opens it. Fades out the white screen with which the program starts.
Sequence MenuController::TextureLoad() {
    co_await MainMenuPanel::LoadAtlases();
    for (int i = 0; i < FRAMES_BEFORE_TITLE_SCREEN; ++i) co_await NextFrame();

    // Despite its name, `JustStarted` is false until the first menu since the start of the program has opened.
    if (!MainController::JustStarted()) {
        UiMenuController::WhiteScreenFadeOut();
        MainController::JustStarted(/*hasOpenedMenu=*/true);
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
