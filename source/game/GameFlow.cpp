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
    MainController::onSplashShown.Add(this, &GameFlow::PreloadTitleAtlases);
    MainController::onSceneCloses.Add(this, &GameFlow::CloseEverythingOpen);
    MainController::onPauseWanted.Add(this, &GameFlow::OpenPauseMenu);
}

/// Loads the atlases while the splash screen is shown. Nothing moves then that could stutter, and the title screen can
/// follow at once.
void GameFlow::PreloadTitleAtlases() { Start(MainMenuPanel::LoadAtlases()); }

void GameFlow::CloseEverythingOpen() {
    TutLevelSelectController::CloseTut();
    UiGameController::CloseAllPanels();
    ComicPanel::CloseAll();
}

/// Opens the pause menu over a battle. The code calls this menu `Setting`. Does nothing if another panel forbids the
/// menu, or if the battle is still being prepared.
void GameFlow::OpenPauseMenu() {
    if (!UiGameController::CanOpenPanel(Panel::PanelType::Setting)) return;
    const bool isBattleBeingPrepared = UiUnitSelectionController::IsCreatingUnits();
    if (isBattleBeingPrepared) return;

    MainController::GenericTapSFX(/*soundIndex=*/0);  // the sound of a tap
    UiGameController::BlackScreenFadeIn();            // the dark background of the menu
    UiSettingController::Open();                      // the menu itself

    // Before the fight, the game measures how long the player does nothing. Report that he has done something.
    BattleOpening::HasActivity();
}

/// Saves the game when it goes to the background, because the player may close it there.
void GameFlow::OnPaused(bool isPaused) {
    if (!isPaused || !MenuController::IsLoaded()) return;
    // Do not save a new game before its first fight has begun. When a fight begins, the battle's state becomes `Start`.
    const bool hasNeverFought =
        SaveDataController::IsNew() && !GameController::AfterEqualState(GameController::State::Start);
    if (hasNeverFought) return;
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);  // upgrades are saved when the player buys them
}
