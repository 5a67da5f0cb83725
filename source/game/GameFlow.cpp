#include "game/GameFlow.h"

#include "battle_ui/BattleOpening.h"
#include "battle_ui/ComicPanel.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiSettingController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "menus/MainMenuPanel.h"
#include "menus/MenuController.h"
#include "menus/TutLevelSelectController.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(GameFlow);

void GameFlow::OnCreated() {
    MainController::onSplashShown.Add(this, &GameFlow::PrepareTitle);
    MainController::onSceneCloses.Add(this, &GameFlow::CloseEverythingOpen);
    MainController::onPauseWanted.Add(this, &GameFlow::OpenPauseMenu);
}

/// While the splash stands nothing moves that could falter, and the title screen is to follow it at once.
void GameFlow::PrepareTitle() { Start(MainMenuPanel::LoadAtlases()); }

void GameFlow::CloseEverythingOpen() {
    TutLevelSelectController::CloseTut();
    UiGameController::CloseAllPanels();
    ComicPanel::CloseAll();
}

void GameFlow::OpenPauseMenu() {
    if (!UiGameController::MayOpen(Panel::PanelType::Setting) || UiUnitSelectionController::IsMakingUnits()) return;
    MainController::GenericTapSFX(0);
    UiGameController::BlackScreenFadeIn();
    UiSettingController::Open();
    BattleOpening::HasActivity();
}

/// Whoever puts the game away may not come back to it.
void GameFlow::OnPaused(bool paused) {
    if (!paused || !MenuController::IsLoaded()) return;
    // Somebody who has only looked into an empty slot does not want a saved game there.
    if (SaveDataController::IsNew() && !GameController::AfterEqualState(GameController::State::Start)) return;
    SaveDataController::SaveGameData(false);
}
