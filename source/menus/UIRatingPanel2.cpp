/*
 * Runs a rating prompt that holds its images only while needed. Enabling it hides the content and,
 * if level selection is open, starts a sequence that loads the atlases and then grows the
 * container. The close button or back key shrinks the container, after which `HidePanel` closes
 * the menu panel, unloads the atlases and fires `onPanelClose`.
 */
#include "menus/UIRatingPanel2.h"

#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/interface/UIPanel.h"
#include "menus/MainMenuPanel.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UIRatingPanel2);

UIRatingPanel2* CachedTransformObject::UI_RATING_2() { return UIRatingPanel2::Instance(); }

namespace {
constexpr AtlasPath FINAL_RATING_ATLASES[] = {UiAtlasManager::RATING_UI};
}

void UIRatingPanel2::OnCreated() {
    _panel = container->Get<UIPanel>();
    rateBtn->onButtonClick.Add(this, &UIRatingPanel2::OnRateBtn);
    closeBtn->onButtonClick.Add(this, &UIRatingPanel2::OnCloseBtn);
}

void UIRatingPanel2::OnEnabled() {
    _panel->Enabled(false);
    container->LocalScale(vec3(0));
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::LevelSelect)) Start(Open_c());
}

// `HidePanel` leaves `closing` set, so it is cleared here; otherwise the next opening would ignore
// its close button.
void UIRatingPanel2::OnDisabled() { closing = false; }

void UIRatingPanel2::OnFrame() {
    // While the images load, `_panel` is disabled and the back key does nothing.
    if (Input::BackDown() && _panel->Enabled()) OnCloseBtn();
}

Sequence UIRatingPanel2::Open_c() {
    co_await UiAtlasManager::LoadAtlases(FINAL_RATING_ATLASES);
    co_await NextFrame();
    _panel->Enabled(true);
    UiOpenCloseController::Open(container, vec3(1));
}

void UIRatingPanel2::OnRateBtn() {
    Device::OpenAddress(MainMenuPanel::url_Rate());
    SaveDataController::ActiveSaveSlot()->hasAskedForRating = true;
}

void UIRatingPanel2::OnCloseBtn() {
    if (closing) return;
    closing = true;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    // `HidePanel` is passed by name, so renaming it means changing this string too.
    UiOpenCloseController::Close(container, UiOpenCloseController::defaultTweenTime, object, "HidePanel",
                                 /*fadeOutDimScreen=*/true);
}

void UIRatingPanel2::HidePanel() {
    UiMenuController::OpenPanel(MenuPanel::Type::Rating_2, /*shouldOpen=*/false, /*fadeDimScreen=*/true);
    UiAtlasManager::UnloadAtlases(FINAL_RATING_ATLASES);
    onPanelClose();
}
