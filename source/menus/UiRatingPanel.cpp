#include "menus/UiRatingPanel.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/interface/UIPanel.h"
#include "menus/MainMenuPanel.h"
#include "menus/UiLevelCard.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiRatingPanel);

namespace {
constexpr AtlasPath RATING_ATLASES[] = {UiAtlasManager::RATING_UI};
}

void UiRatingPanel::OnCreated() {
    panel = this;
    for (const RatingPanel* page : Pages()) page->panel->object->Active(false);
}

std::array<RatingPanel*, 7> UiRatingPanel::Pages() {
    return {&phase1Ask, &phase2Ask, &phase2Thanks, &phase3Ask, &phase3Thanks, &phase4Ask, &phase4Thanks};
}

void UiRatingPanel::OnFrame() {
    if (Input::BackDown() && _activePanel) OnCloseClick();
}

// ---- opening

/// Asks for a rating, or thanks a player who has already rated. Returns false if the panel does not open after this
/// level.
bool UiRatingPanel::SetActivePanel(const std::string& sceneName) {
    if (!panel) return false;
    ActivePanel(panel->PageForLevel(sceneName));
    // The panel itself is still inactive, so the atlas manager runs the sequence.
    if (ActivePanel()) UiAtlasManager::Instance()->Start(panel->OpenSequence());
    return ActivePanel();
}

/// Returns the page that asks for a rating after this level, or thanks a player who has already rated. Returns null if
/// the level is not one of the four `ratingRequestLevels`, or if the game has no store page.
const RatingPanel* UiRatingPanel::PageForLevel(const std::string& sceneName) const {
    const GameData* data = MainController::GameData();
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    if (!data || !data->gameSettings || !slot) return nullptr;
    if (!MainMenuPanel::HasStorePage()) return nullptr;  // the player could not rate the game anywhere
    const std::vector<const RatingPanel*> askPages{&phase1Ask, &phase2Ask, &phase3Ask, &phase4Ask};
    // There is no page with thanks for the first of the four levels, so the game always asks there.
    const std::vector<const RatingPanel*> thanksPages{&phase1Ask, &phase2Thanks, &phase3Thanks, &phase4Thanks};
    const int phase = Helper::IndexOf(data->gameSettings->ratingRequestLevels, sceneName);
    if (phase < 0 || phase >= static_cast<int>(askPages.size())) return nullptr;
    return (slot->userHasRated ? thanksPages : askPages)[phase];
}

/// Hides the page that is shown now, and shows `page` instead. If `page` is null, no page is shown.
void UiRatingPanel::ActivePanel(const RatingPanel* page) {
    UiRatingPanel* ratingPanel = panel;  // contains all pages
    if (!ratingPanel || page == ratingPanel->_activePanel) return;
    if (page) HideButtonsWithoutWebPage(*page);
    const RatingPanel* oldPage = ratingPanel->_activePanel;
    // First hide the old page, then show the new one. Skip a page that is null.
    for (const auto& [changedPage, shouldShow] : {std::pair{oldPage, false}, {page, true}}) {
        if (!changedPage) continue;
        changedPage->panel->object->Active(shouldShow);
        ratingPanel->Listen(*changedPage, /*shouldListen=*/shouldShow);
    }
    ratingPanel->_activePanel = page;
}

/// Hides the buttons for social networks on which the game has no page.
void UiRatingPanel::HideButtonsWithoutWebPage(const RatingPanel& page) {
    const auto showButton = [](UiButtonController* button, bool hasWebPage) {
        if (button) button->object->Active(hasWebPage);
    };
    showButton(page.fbBtn, MainMenuPanel::HasFBLink());
    showButton(page.gPlusBtn, !MainMenuPanel::url_GPlus().empty());
    showButton(page.twBtn, !MainMenuPanel::url_TW().empty());
}

/// Begins or stops to listen to the buttons of the page.
void UiRatingPanel::Listen(const RatingPanel& page, bool shouldListen) {
    const auto listen = [&](UiButtonController* button, void (UiRatingPanel::*onClick)()) {
        if (button) Helper::Listen(button->onButtonClick, shouldListen, this, onClick);
    };
    listen(page.rateBtn, &UiRatingPanel::OnRateClick);
    listen(page.closeBtn, &UiRatingPanel::OnCloseClick);
    listen(page.fbBtn, &UiRatingPanel::OnFbClick);
    listen(page.gPlusBtn, &UiRatingPanel::OnGPlusClick);
    listen(page.twBtn, &UiRatingPanel::OnTwClick);
}

/// Loads the images of the panel, then makes it grow.
Sequence UiRatingPanel::OpenSequence() {
    container->LocalScale(vec3(0));
    MainController::PlayAudio_SoundEffect_UI("SFX_Level_Select");
    co_await UiAtlasManager::LoadAtlases(RATING_ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::RatingRequest, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    co_await NextFrame();
    UiOpenCloseController::Open(container, vec3(1));
}

// ---- buttons

void UiRatingPanel::OnRateClick() {
    Device::OpenAddress(MainMenuPanel::url_Rate());
    SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    slot->userHasRated = slot->hasAskedForRating = true;
}
void UiRatingPanel::OnFbClick() { MainMenuPanel::OpenFBLink(); }
void UiRatingPanel::OnGPlusClick() { Device::OpenAddress(MainMenuPanel::url_GPlus()); }
void UiRatingPanel::OnTwClick() { Device::OpenAddress(MainMenuPanel::url_TW()); }

/// Closes the panel with an animation. Further taps are ignored meanwhile.
void UiRatingPanel::OnCloseClick() {
    if (isTweening) return;
    isTweening = true;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    // Shrinks the panel, then calls the function `Close` below.
    UiOpenCloseController::Close(container, UiOpenCloseController::defaultTweenTime, object, "Close",
                                 /*fadeOutDimScreen=*/true);
}

/// Called when the panel has shrunk. Closes it.
void UiRatingPanel::Close() {
    isTweening = false;
    UiMenuController::OpenPanel(MenuPanel::Type::RatingRequest, /*shouldOpen=*/false, /*fadeDimScreen=*/true);
    UiAtlasManager::UnloadAtlases(RATING_ATLASES);
    ActivePanel(nullptr);  // hides the page
    // If something waits for the end of this panel, that decides what the player sees next. Otherwise, he is back on
    // the map.
    if (onPanelClose.HasHandlers()) return onPanelClose();
    UiLevelCard::ShowMapButtons();
}
