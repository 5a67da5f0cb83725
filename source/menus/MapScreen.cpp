#include "menus/MapScreen.h"

#include "battle_ui/UiGameController.h"
#include "core/MainController.h"
#include "core/UiOpenCloseController.h"
#include "engine/input/Input.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(MapScreen);

// The screen itself is still inactive, so another object has to run the sequence.
void MapScreen::Show() { UiAtlasManager::Instance()->Start(LoadAndOpen()); }

/// Loads the atlases of the screen, then opens it.
Sequence MapScreen::LoadAndOpen() {
    co_await UiAtlasManager::LoadAtlases(atlases);

    uiContainer->LocalScale(vec3(START_SCALE));
    UiMenuController::OpenPanel(type, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    UiOpenCloseController::Open(uiContainer, /*endScale=*/vec3(1));  // the content grows to its full size
    OnShown();
}

void MapScreen::OnFrame() {
    if (!Input::BackDown() || !UiMenuController::IsBottomPanel(type)) return;
    // The card of a unit that was just bought lies over the screen, and the back key closes only the card.
    const bool isCovered = UiGameController::PanelIsOpen(Panel::PanelType::CardUnlock);
    if (!isCovered) OnBackKey();
}

/// Shrinks the content, then calls the function named `onClosed`. Returns false if the screen is already closing.
bool MapScreen::Close(const char* onClosed, bool fadeOutDimScreen) {
    if (isExiting) return false;
    isExiting = true;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    UiOpenCloseController::Close(uiContainer, CLOSE_SECONDS, object, onClosed, fadeOutDimScreen);
    return true;
}

void MapScreen::Leave() {
    if (!Close("Exit", /*fadeOutDimScreen=*/true)) return;
    UiLevelSelectController::ShowCurrencyContainers(true);
    OnLeaving();
}

/// Called when the content has shrunk. Closes the screen and returns to the map.
void MapScreen::Exit() {
    UiAtlasManager::UnloadAtlases(atlases);
    UiMenuController::OpenPanel(type, /*shouldOpen=*/false, /*fadeDimScreen=*/true);
    // The map must not open again if the player has already left it for a battle or for the title screen.
    if (UiLevelSelectController::uiLevelSelect->CurrentState() == UiLevelSelectController::State::LevelSelect)
        UiLevelSelectController::Open();
}

/// Resets the flag here and not in `Exit`, because other code can also close the panel.
void MapScreen::OnDisabled() { isExiting = false; }
