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

void MenuController::InitMenu() {
    const bool hasChosenSlot = isLoaded;
    if (hasChosenSlot) {
        // Upgrades are left out, because they are saved as soon as they are bought.
        if (!MainController::GameIsSaved()) SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        UiLevelSelectController::Open();
    } else {
        if (MainMenuPanel::mainMenu) MainMenuPanel::mainMenu->object->Active(false);  // until its textures are loaded
        Start(TextureLoad());
    }
}

/// Loads the textures of the title screen, then opens it. The first time after the start of the program, the title
/// screen fades in from white.
Sequence MenuController::TextureLoad() {
    co_await MainMenuPanel::LoadAtlases();
    for (int i = 0; i < FRAMES_BEFORE_TITLE_SCREEN; ++i) co_await NextFrame();

    // The name `JustStarted` is misleading: the function returns false until the title screen opens for the first time,
    // and true from then on.
    const bool isFirstTime = !MainController::JustStarted();
    if (isFirstTime) {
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
